import { PillSelect } from '#ui/controls/pill-select.tsx'
import { useLibraryTree } from '../data/folders.ts'
import { folderRows } from './folder-tree.ts'

const NONE = '-none'
const NEW = '-new'
const HINT = '-hint'

interface FolderSelectProps {
  label: string
  /** The text of a first entry that does nothing, such as "Move to…". Without a hint, `value` is shown as chosen. */
  hint?: string
  /** The name of the entry for no folder. */
  none: string
  value?: string | null
  /** Called with a folder's id, null for no folder, or `isNew` for a new one. */
  onChoose: (folder: string | null | { isNew: true }) => void
}

/** Lets the user choose one of their folders, a new one, or none. */
export function FolderSelect({ label, hint, none, value = null, onChoose }: FolderSelectProps) {
  const tree = useLibraryTree()
  const folders = folderRows(tree).map(({ id, name, depth }) => [id, `${'\u00a0'.repeat(3 * depth)}${name}`] as const)
  const fresh = [NEW, '＋ a new folder'] as const
  return (
    <PillSelect
      label={label}
      options={hint ? [[HINT, hint], ...folders, fresh, [NONE, none]] : [[NONE, none], ...folders, fresh]}
      value={hint ? HINT : (value ?? NONE)}
      onChange={(chosen) => {
        if (chosen === HINT) return
        onChoose(chosen === NEW ? { isNew: true } : chosen === NONE ? null : chosen)
      }}
    />
  )
}
