import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Modal } from '#ui/dialogs/modal.tsx'
import { Icon } from '#ui/icon.tsx'
import { Key, Unread } from '../catalogue/glyph.tsx'
import icons from '../catalogue/icon.module.css'
import { FOLDER_NAME_MAX, type HomeFolder } from '../layout/layout.ts'
import styles from './folders.module.css'

interface FolderWindowProps {
  folder: HomeFolder
  /** The folder's apps that are in the catalogue. */
  items: readonly AppEntry[]
  editing: boolean
  setEditing: (on: boolean) => void
  onOpen: (entry: AppEntry) => void
  onRename: (name: string) => void
  onMove: (id: string, step: number) => void
  onTakeOut: (id: string) => void
  onBreakUp: () => void
  onClose: () => void
}

/** An open folder with its apps. In edit mode, the user can rename the folder, and move its apps or take them out. */
export function FolderWindow(props: FolderWindowProps) {
  const { folder, items, editing, setEditing, onOpen, onMove, onTakeOut, onBreakUp, onClose } = props
  const title = useId()
  return (
    <Modal labelledBy={title} busy={false} onClose={onClose} className={`${styles.middle}`}>
      <div data-retro="panel" className={styles.sheet}>
        <header>
          <h1 id={title} hidden={editing}>
            {folder.name}
          </h1>
          {editing && <NameField name={folder.name} onRename={props.onRename} />}
          <Button
            kind="quiet"
            icon={editing ? undefined : <Icon name="edit" size={16} />}
            onClick={() => setEditing(!editing)}
          >
            {editing ? 'Done' : 'Edit'}
          </Button>
          <IconButton label="Close the folder" onClick={onClose}>
            <Icon name="close" size={20} />
          </IconButton>
        </header>
        {editing && <p className="quiet">Rename it above. ◀ ▶ move an app along; Out puts it back on the home.</p>}
        {items.length === 0 && <p className="quiet">Nothing in this folder yet.</p>}
        <ul className={icons.grid}>
          {items.map((entry, at) => (
            <li key={entry.id}>
              <button
                type="button"
                title={entry.note}
                aria-disabled={editing || undefined}
                className={icons.icon}
                onClick={() => !editing && onOpen(entry)}
              >
                <Unread entry={entry} />
                <Key entry={entry} />
                <span>{entry.name}</span>
              </button>
              {editing && (
                <div className={styles.moves}>
                  <IconButton
                    label={`Move ${entry.name} back one`}
                    disabled={at === 0}
                    onClick={() => onMove(entry.id, -1)}
                  >
                    ◀
                  </IconButton>
                  <Button
                    kind="quiet"
                    aria-label={`Take ${entry.name} out of ${folder.name}`}
                    onClick={() => onTakeOut(entry.id)}
                  >
                    Out
                  </Button>
                  <IconButton
                    label={`Move ${entry.name} on one`}
                    disabled={at === items.length - 1}
                    onClick={() => onMove(entry.id, 1)}
                  >
                    ▶
                  </IconButton>
                </div>
              )}
            </li>
          ))}
        </ul>
        {editing && items.length > 0 && (
          <Button wide onClick={onBreakUp}>
            Take everything out
          </Button>
        )}
      </div>
    </Modal>
  )
}

/** Renames the folder when the user leaves the field. Escape or an empty field keeps the old name. */
function NameField({ name, onRename }: { name: string; onRename: (name: string) => void }) {
  const field = useRef<HTMLInputElement>(null)
  const [known, setKnown] = useState(name)
  const [text, setText] = useState(name)
  const givenUp = useRef(false)
  if (known !== name) {
    setKnown(name)
    setText(name)
  }
  useEffect(() => {
    field.current?.focus()
    field.current?.select()
  }, [])

  const apply = () => {
    if (givenUp.current) return
    if (text.trim() !== '' && text.trim() !== name) onRename(text)
    else setText(name)
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') field.current?.blur()
    if (event.key !== 'Escape') return
    // Keep the folder open: the key was meant for the name.
    event.preventDefault()
    givenUp.current = true
    setText(name)
    field.current?.blur()
    givenUp.current = false
  }
  return (
    <input
      ref={field}
      aria-label="The folder's name"
      maxLength={FOLDER_NAME_MAX}
      className={styles.name}
      value={text}
      onChange={({ target }) => setText(target.value)}
      onKeyDown={onKeyDown}
      onBlur={apply}
    />
  )
}
