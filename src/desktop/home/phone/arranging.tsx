import { folderEntry } from '../catalogue/catalogue.ts'
import { useDesk } from '../desk.ts'
import { ArrangeBar } from '../folders/arrange-bar.tsx'
import { FolderPickDialog } from '../folders/folder-pick-dialog.tsx'
import { arrange, changeLayout, chooseFolder, endArranging, openFolder, useHome } from '../home.ts'
import {
  canTakeOff,
  foldedApps,
  GAMES_FOLDER_ID,
  isFoldable,
  isFolderId,
  moveIntoFolder,
  moveOnHome,
  NEW_FOLDER,
  newFolderId,
  newFolderWith,
  shownFolders,
  suggestedFolderOf,
  takeOffHome,
} from '../layout/layout.ts'
import styles from './phone-home.module.css'

/** The bar at the bottom while the user arranges the home screen, and the dialog for choosing a folder. */
export function Arranging() {
  const { catalogue } = useDesk()
  const { layout, arranging } = useHome()
  if (!arranging) return null
  const { picked: id, choosing } = arranging

  const folders = shownFolders(layout)
  const folder = folders.find((one) => one.id === id)
  const picked = id === null ? undefined : folder ? folderEntry(folder, catalogue) : catalogue.entryOf(id)
  const folded = foldedApps(layout)
  const isSeen = (other: string) => {
    const own = folders.find((one) => one.id === other)
    return !folded.has(other) && (own ? folderEntry(own, catalogue) : catalogue.entryOf(other)) !== undefined
  }
  const row = layout.shown.filter(isSeen)
  const place = id === null ? -1 : row.indexOf(id)

  const group = id === null ? null : suggestedFolderOf(id)
  const isFree = group && group.id !== GAMES_FOLDER_ID && !folders.some(({ name }) => name === group.name)

  return (
    <div className={styles.atThumb}>
      <ArrangeBar
        picked={picked ?? null}
        isFolder={id !== null && isFolderId(id)}
        canBack={place > 0}
        canOn={place >= 0 && place < row.length - 1}
        canFolder={id !== null && isFoldable(id)}
        canTakeOff={id !== null && canTakeOff(id)}
        onMove={(step) => id !== null && changeLayout((old) => moveOnHome(old, id, step, isSeen))}
        onFolder={() => chooseFolder(true)}
        onEditFolder={() => id !== null && openFolder(id, true)}
        onTakeOff={() => {
          if (id !== null) changeLayout((old) => takeOffHome(old, id))
          arrange()
        }}
        onDone={endArranging}
      />
      {choosing && picked && isFoldable(picked.id) && (
        <FolderPickDialog
          app={picked}
          folders={folders}
          suggest={isFree ? group.name : NEW_FOLDER}
          onPick={(folderId) => {
            changeLayout((old) => moveIntoFolder(old, picked.id, folderId))
            arrange()
          }}
          onNew={(name) => {
            const folderId = newFolderId()
            changeLayout((old) => newFolderWith(old, [picked.id], name, folderId).home)
            arrange(folderId)
          }}
          onClose={() => chooseFolder(false)}
        />
      )}
    </div>
  )
}
