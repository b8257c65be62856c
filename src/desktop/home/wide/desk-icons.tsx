import { type MouseEvent, memo, type PointerEvent, useMemo, useRef, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { ICON_SIZES } from '#ui/look/apply-look.ts'
import { useSteady } from '#ui/use-steady.ts'
import { homeIcons } from '../catalogue/catalogue.ts'
import { LAUNCHER_ENTRY } from '../catalogue/entries.ts'
import { useDesk } from '../desk.ts'
import { IconMenu } from '../folders/icon-menu.tsx'
import { Menu } from '../folders/menu.tsx'
import { OpenFolder } from '../folders/open-folder.tsx'
import { changeLayout, openFolder, openLauncher, useLayout } from '../home.ts'
import {
  breakUpFolder,
  canTakeOff,
  folderHolding,
  GAMES_FOLDER_ID,
  isFoldable,
  isFolderId,
  moveIntoFolder,
  NEW_FOLDER,
  newFolderId,
  newFolderWith,
  shownFolders,
  suggestedFolderOf,
  takeOffHome,
} from '../layout/layout.ts'
import { DeskIcon } from './desk-icon.tsx'
import { dragIcon } from './drag-icon.ts'
import { areNear, clampPlace, gridSlot, siteColumns, snapped } from './icon-grid.ts'
import type { Place } from './places.ts'
import { useIconPlaces } from './use-icon-places.ts'
import styles from './wide.module.css'

/** How much room to leave for a menu, in pixels. */
const MENU = { width: 220, height: 200 }

interface OpenMenu {
  at: Place
  /** null for the desktop's own menu. */
  entry: AppEntry | null
}

/**
 * The name for a folder with these apps: the built-in group that all of them belong to, or else "New folder". The name
 * "Games" is left to the built-in folder.
 */
function commonGroup(...ids: string[]): string {
  const [first, ...others] = ids.map(suggestedFolderOf)
  if (!first || first.id === GAMES_FOLDER_ID || others.some((group) => group?.id !== first.id)) return NEW_FOLDER
  return first.name
}

interface DeskIconsProps {
  /** The room for icons; null until it is known. */
  area: { width: number; height: number } | null
  shown: boolean
}

/** The icons of the wide desktop and their menus. They are not drawn again when windows open or close. */
export const DeskIcons = memo(({ area, shown }: DeskIconsProps) => {
  const { catalogue, look, opener } = useDesk()
  const layout = useLayout()
  const ground = useRef<HTMLDivElement>(null)
  const [menu, setMenu] = useState<OpenMenu | null>(null)
  const icons = useMemo(() => homeIcons(layout, catalogue), [layout, catalogue])
  const { cell } = ICON_SIZES[look.icons]
  const { places, settle, tidy } = useIconPlaces(icons, cell, area?.height ?? null)

  const clamp = (place: Place) => (area ? clampPlace(place, area) : place)
  const placeOf = ({ id, group }: AppEntry) => clamp(places[id] ?? gridSlot(group, 0, cell, area?.height ?? 0))
  const canFold = (id: string) => id !== LAUNCHER_ENTRY.id && isFoldable(id)

  const drop = (entry: AppEntry, from: Place, at: Place, target: string | null) => {
    if (target === null) {
      // Put the icon back if it would cover another one.
      const isTaken = icons.some((icon) => icon.id !== entry.id && areNear(placeOf(icon), at, cell))
      return settle({ [entry.id]: isTaken ? from : snapped(at) })
    }
    if (isFolderId(target)) {
      changeLayout((old) => moveIntoFolder(old, entry.id, target))
      return settle({ [entry.id]: null })
    }
    const folderId = newFolderId()
    changeLayout((old) => newFolderWith(old, [target, entry.id], commonGroup(target, entry.id), folderId).home)
    settle({ [folderId]: places[target] ?? from, [target]: null, [entry.id]: null })
  }

  const onPress = (event: PointerEvent<HTMLElement>, entry: AppEntry) => {
    const from = placeOf(entry)
    dragIcon(event, {
      from,
      clamp,
      takes: (id) => canFold(entry.id) && (isFolderId(id) || canFold(id)),
      onDrop: (at, target) => drop(entry, from, at, target),
    })
  }
  const onMenu = (event: MouseEvent<HTMLElement>, entry: AppEntry | null) => {
    event.preventDefault()
    event.stopPropagation()
    const desk = ground.current?.getBoundingClientRect()
    if (!desk) return
    const at = {
      x: Math.max(0, Math.min(event.clientX - desk.left, desk.width - MENU.width)),
      y: Math.max(0, Math.min(event.clientY - desk.top, desk.height - MENU.height)),
    }
    // The launcher's icon opens the desktop's menu, so that people who use the keyboard can open that menu, too.
    setMenu({ at, entry: entry?.id === LAUNCHER_ENTRY.id ? null : entry })
  }
  const handlers = useSteady({ onPress, onMenu, onOpen: (entry: AppEntry) => opener.launchEntry(entry) })

  const close = () => setMenu(null)
  const entry = menu?.entry
  const sites = icons.some(({ group }) => group === 'site')
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the menu also opens on the icon of all apps
    <div ref={ground} className={styles.ground} onContextMenu={(event) => onMenu(event, null)}>
      {look.legend && (
        <>
          <p data-retro="legend" className={styles.legend} style={{ left: 20 }}>
            Applications
          </p>
          {sites && (
            <p data-retro="legend" className={styles.legend} style={{ left: 20 + siteColumns(cell) }}>
              Sites
            </p>
          )}
        </>
      )}
      {area &&
        icons.map((icon) => {
          const { x, y } = placeOf(icon)
          return <DeskIcon key={icon.id} entry={icon} x={x} y={y} {...handlers} />
        })}
      {menu && !entry && (
        <Menu
          label="The desktop"
          at={menu.at}
          lines={[
            ['All apps…', () => openLauncher()],
            ['Personalize…', () => opener.launchId('personalize')],
            ['Tidy the icons', tidy],
          ]}
          onClose={close}
        />
      )}
      {menu && entry && (
        <IconMenu
          at={menu.at}
          entry={entry}
          isFolder={isFolderId(entry.id)}
          canFold={canFold(entry.id)}
          folders={shownFolders(layout).filter((folder) => folder !== folderHolding(layout, entry.id))}
          canTakeOff={canTakeOff(entry.id)}
          onClose={close}
          onOpen={() => opener.launchEntry(entry)}
          onNewFolder={() => {
            const folderId = newFolderId()
            changeLayout((old) => newFolderWith(old, [entry.id], commonGroup(entry.id), folderId).home)
            settle({ [folderId]: placeOf(entry), [entry.id]: null })
            openFolder(folderId, true)
          }}
          onInto={(folderId) => {
            changeLayout((old) => moveIntoFolder(old, entry.id, folderId))
            settle({ [entry.id]: null })
          }}
          onEdit={() => openFolder(entry.id, true)}
          onBreakUp={() => changeLayout((old) => breakUpFolder(old, entry.id))}
          onTakeOff={() => changeLayout((old) => takeOffHome(old, entry.id))}
        />
      )}
      {shown && (
        <OpenFolder
          onTakenOut={(id, folderId) => {
            const beside = places[folderId]
            if (!beside) return
            const spot = { x: beside.x + cell, y: beside.y }
            const isTaken = icons.some((icon) => icon.id !== id && areNear(placeOf(icon), spot, cell))
            settle({ [id]: isTaken ? null : spot })
          }}
        />
      )}
    </div>
  )
})
