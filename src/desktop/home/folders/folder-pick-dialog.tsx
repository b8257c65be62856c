/*
 * Offers the existing folders as buttons and a small form for a new one. Either way the dialog
 * only reports the choice: it neither changes the layout nor calls `onClose` after a pick, so the
 * owner has to do both.
 */
import { type FormEvent, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { FOLDER_NAME_MAX } from '../layout/layout.ts'
import styles from './folders.module.css'

interface FolderPickDialogProps {
  app: AppEntry
  folders: readonly { id: string; name: string }[]
  /** The suggested name for a new folder. */
  suggest: string
  onPick: (folderId: string) => void
  /**
   * Gets the name exactly as typed, which can be empty or only spaces.
   */
  onNew: (name: string) => void
  onClose: () => void
}

/** Asks which folder to put an app into. */
export function FolderPickDialog({ app, folders, suggest, onPick, onNew, onClose }: FolderPickDialogProps) {
  // `suggest` only fills the field at the start; a later change of it does not replace what was
  // typed.
  const [name, setName] = useState(suggest)
  const make = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault()
    onNew(name)
  }
  return (
    <Dialog title={`Put ${app.name} in`} onClose={onClose}>
      {folders.map((folder) => (
        <Button key={folder.id} wide onClick={() => onPick(folder.id)}>
          {folder.name}
        </Button>
      ))}
      <form className={styles.make} onSubmit={make}>
        <Field
          label="A new folder's name"
          hideLabel
          placeholder="New folder"
          maxLength={FOLDER_NAME_MAX}
          value={name}
          onChange={setName}
        />
        <Button type="submit" kind="main">
          New folder
        </Button>
      </form>
    </Dialog>
  )
}
