import { inside } from '../catalogue/catalogue.ts'
import { useDesk } from '../desk.ts'
import { changeLayout, closeFolder, openFolder, setSearch, useHome } from '../home.ts'
import { breakUpFolder, moveInFolder, renameFolder, shownFolders, takeOutOfFolder } from '../layout/layout.ts'
import { FolderWindow } from './folder-window.tsx'

/** The open folder, if there is one. `onTakenOut` is called when an app was moved out of it to the desktop. */
export function OpenFolder({ onTakenOut }: { onTakenOut?: (id: string, folderId: string) => void }) {
  const { catalogue, opener, phone } = useDesk()
  const { layout, folder: open } = useHome()
  const folder = open && shownFolders(layout).find(({ id }) => id === open.id)
  if (!folder) return null
  const { id: folderId } = folder
  return (
    <FolderWindow
      folder={folder}
      items={inside(catalogue, folder.apps)}
      editing={open.editing}
      setEditing={(on) => openFolder(folderId, on)}
      onOpen={(entry) => {
        closeFolder()
        if (phone) setSearch('')
        opener.launchEntry(entry)
      }}
      onRename={(name) => changeLayout((old) => renameFolder(old, folderId, name))}
      onMove={(id, step) =>
        changeLayout((old) => moveInFolder(old, folderId, id, step, (one) => catalogue.entryOf(one) !== undefined))
      }
      onTakeOut={(id) => {
        changeLayout((old) => takeOutOfFolder(old, id))
        onTakenOut?.(id, folderId)
      }}
      onBreakUp={() => {
        changeLayout((old) => breakUpFolder(old, folderId))
        closeFolder()
      }}
      onClose={closeFolder}
    />
  )
}
