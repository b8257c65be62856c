/*
 * Looks up the folder to be named and gives its current name to a form, which holds the typed text
 * until it is saved or given up.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { folderPath, renameFolder } from '../data/folders.ts'
import styles from '../library.module.css'

/** A form for naming a folder; nothing if `folder` is null or gone. */
export function FolderName({ folder, onClose }: { folder: string | null; onClose: () => void }) {
  // The last entry of the path is the folder itself; an empty path gives undefined, and nothing is
  // drawn.
  const open = folderPath(folder).at(-1)
  // The key remounts the form for another folder; otherwise `useState` would keep the previous
  // folder's text.
  return open && <NameForm key={open.id} id={open.id} name={open.name} onClose={onClose} />
}

function NameForm({ id, name, onClose }: { id: string; name: string; onClose: () => void }) {
  const [text, setText] = useState(name)
  return (
    <form
      className={styles.naming}
      onSubmit={(event) => {
        // Stops the browser from submitting the form itself, which would reload the page.
        event.preventDefault()
        renameFolder(id, text)
        onClose()
      }}
      onKeyDown={(event) => event.key === 'Escape' && onClose()}
    >
      <Field
        label="Folder name"
        focused
        maxLength={120}
        value={text}
        onFocus={({ target }) => target.select()}
        onChange={setText}
      />
      <Button type="submit" kind="main" disabled={text.trim() === ''}>
        Save
      </Button>
      <Button onClick={onClose}>Cancel</Button>
    </form>
  )
}
