/*
 * Draws the path to the open folder and the controls that change it, and holds the question asked
 * before a folder is removed. The path is worked out from the folder id at each drawing; its last
 * step is the open folder and the one before it is the parent. Renaming and the current place
 * belong to the caller and change through callbacks, while only the open question is state here.
 * Each step of the path also takes drops, so things can be moved up without leaving the folder.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Icon } from '#ui/icon.tsx'
import { folderPath, removeFolder, useLibraryTree } from './data/folders.ts'
import type { Place } from './data/shown.ts'
import styles from './library.module.css'
import { type DropActions, useDrop } from './shelves/drag.ts'
import { FolderName } from './shelves/folder-name.tsx'

interface FolderBarProps {
  /** The id of the open folder; null at the top of the folders, and undefined outside them. */
  folder: string | null | undefined
  /**
   * The id of the folder whose name is being edited, or null when none is; closing the name field
   * reports null through onRename.
   */
  renaming: string | null
  drop: DropActions
  onPlace: (place: Place) => void
  onRename: (folder: string | null) => void
  onNewFolder: () => void
}

/** Shows where the open folder is, with buttons to rename it, to remove it, and to make a folder in it. */
export function FolderBar({ folder, renaming, drop, onPlace, onRename, onNewFolder }: FolderBarProps) {
  // The result is not used: folderPath is given no tree, so this call is what draws the bar again
  // when the folders change.
  useLibraryTree()
  const [isLeaving, setIsLeaving] = useState(false)
  // In Winter inside Sea, open is Winter and around is Sea. In Sea itself, around is undefined,
  // which stands for the top.
  const path = folderPath(folder ?? null)
  const open = path.at(-1)
  const around = path.at(-2)
  return (
    <>
      {folder !== undefined && (
        <div className={styles.row}>
          <PathStep id={null} name="Your folders" drop={drop} onPlace={onPlace} />
          {path.map(({ id, name }) => (
            <PathStep key={id} id={id} name={`› ${name}`} drop={drop} onPlace={onPlace} />
          ))}
          <Pill onClick={onNewFolder}>
            <Icon name="add" size={16} /> New folder{open && ' here'}
          </Pill>
          {open && <Pill onClick={() => onRename(open.id)}>Rename</Pill>}
          {open && <Pill onClick={() => setIsLeaving(true)}>Take away</Pill>}
        </div>
      )}
      <FolderName folder={renaming} onClose={() => onRename(null)} />
      {isLeaving && open && (
        <Ask
          question={`Take away the folder ${open.name}?`}
          line={`Nothing is lost: what is in it goes to ${around?.name ?? 'no folder'}, and stays in your Library.`}
          yes="Take away"
          onYes={() => {
            // open and around were read before the removal, so the parent is still known here. The
            // view then moves to it, or to the top if there is none, instead of staying on an id
            // that no longer exists.
            removeFolder(open.id)
            setIsLeaving(false)
            onPlace({ folder: around?.id ?? null })
          }}
          onClose={() => setIsLeaving(false)}
        />
      )}
    </>
  )
}

interface PathStepProps extends Pick<FolderBarProps, 'drop' | 'onPlace'> {
  id: string | null
  name: string
}

const PathStep = ({ id, name, drop, onPlace }: PathStepProps) => (
  <Button kind="quiet" className={styles.step} {...useDrop(id, drop)} onClick={() => onPlace({ folder: id })}>
    {name}
  </Button>
)
