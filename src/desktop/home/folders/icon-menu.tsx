import type { AppEntry } from '#apps/app.ts'
import type { Place } from '../wide/places.ts'
import { Menu, type MenuLine } from './menu.tsx'

interface IconMenuProps {
  at: Place
  entry: AppEntry
  isFolder: boolean
  canFold: boolean
  /** The folders that the app may go into. */
  folders: readonly { id: string; name: string }[]
  canTakeOff: boolean
  onClose: () => void
  onOpen: () => void
  onNewFolder: () => void
  onInto: (folderId: string) => void
  onEdit: () => void
  onBreakUp: () => void
  onTakeOff: () => void
}

/** The menu of an icon on the wide desktop. */
export function IconMenu(props: IconMenuProps) {
  const { at, entry, isFolder, canFold, folders, canTakeOff, onClose, onInto } = props
  const lines: (MenuLine | false)[] = [
    ['Open', props.onOpen],
    isFolder && ['Rename or arrange…', props.onEdit],
    isFolder && ['Take everything out', props.onBreakUp],
    !isFolder && canFold && ['New folder with this', props.onNewFolder],
    ...(!isFolder && canFold ? folders.map(({ id, name }): MenuLine => [`Into ${name}`, () => onInto(id)]) : []),
    canTakeOff && ['Take off the desktop', props.onTakeOff],
  ]
  return <Menu label={entry.name} at={at} lines={lines.filter((line) => line !== false)} onClose={onClose} />
}
