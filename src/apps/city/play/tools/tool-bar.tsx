// The bar of tools and panels, with the tray that a press opens. On a wide screen, the bar is a column.
import { type ReactNode, useRef, useState } from 'react'
import { CityIcon } from '../../icons/city-icon.tsx'
import { openPanel, pressCategory, takeTool, togglePanel } from '../controls.ts'
import { CITY_DIALOGS } from '../dialogs.tsx'
import type { CityGame } from '../game.ts'
import { CITY_PANELS } from '../panels/panels.tsx'
import { TrayCard, TraySheet } from '../parts/sheet.tsx'
import { type CategoryId, categoryOf, DESK_TOOLS, PHONE_TOOLS, toolCategory } from './catalogue.ts'
import type { BuildTile } from './tiles.ts'
import barStyles from './tool-bar.module.css'
import { ToolTiles } from './tool-tiles.tsx'
import styles from './tools.module.css'
import { trayGroups } from './trays.ts'

interface ToolBarProps {
  game: CityGame
  /** Shown after the buttons. */
  children?: ReactNode
}

export function ToolBar({ game, children }: ToolBarProps) {
  const { phone, city, controls, change } = game
  const { tool, tray, panel } = controls
  // Where the pressed button sits, in pixels; only the tray card of a wide screen uses it.
  const [top, setTop] = useState(0)
  const bar = useRef<HTMLElement>(null)

  const own = phone ? PHONE_TOOLS : DESK_TOOLS
  // Before there is a city, only the first tool, the query, is offered. That also cuts the "city"
  // entry on a phone, so the panels are then listed in the bar itself.
  const tools = city ? own : own.slice(0, 1)
  // An open tray decides alone: its button looks pressed, and the selected tool's doesn't. Without
  // a tray, the "city" button stands for an open panel and the others for the selected tool.
  const isPressed = (id: CategoryId) => {
    if (tray) return tray === id
    // The query panel doesn't count as open here, so on a phone the query button can still look
    // pressed beside it.
    const isPanelOpen = panel !== null && panel !== 'query'
    if (id === 'city') return isPanelOpen
    // On a phone, an open panel covers much of the map, so no tool looks selected.
    return !(phone && isPanelOpen) && id === toolCategory(tool, phone)
  }
  const press = (id: CategoryId, button: HTMLElement) => {
    // Both tops are measured from the window, so their difference is the place within the bar's
    // parent: a button at 300 in a parent at 80 gives 220.
    setTop(button.getBoundingClientRect().top - (bar.current?.parentElement?.getBoundingClientRect().top ?? 0))
    change((now) => pressCategory(now, id, phone))
  }
  // Stays falsy while no tray is open, and then nothing is drawn for it below. The card and the
  // sheet take the same props, so the screen only decides which of them wraps the content.
  const opened = tray && {
    title: categoryOf(tray).name,
    onClose: () => change((now) => ({ ...now, tray: null })),
    children: tray === 'city' ? <CityMenu game={game} /> : <Tray game={game} category={tray} />,
  }

  return (
    <>
      <nav
        ref={bar}
        className={phone ? barStyles.bottom : barStyles.left}
        aria-label="Tools"
        data-covers={phone ? 'bottom' : 'left'}
      >
        {tools.map((id) => {
          // A category with a tool of its own selects it and has no tray, so its button gets no
          // aria-expanded.
          const { icon, name, short, tool: taken } = categoryOf(id)
          return (
            <button
              key={id}
              type="button"
              title={name}
              aria-pressed={isPressed(id)}
              aria-expanded={taken ? undefined : tray === id}
              onClick={({ currentTarget }) => press(id, currentTarget)}
            >
              <CityIcon name={icon} size={26} />
              <span>{phone ? short : name.replace(' and landmarks', '')}</span>
            </button>
          )
        })}
        {city && !phone && <hr />}
        {(!city || !phone) &&
          CITY_PANELS.map(({ id, name, icon }) => (
            <button
              key={id}
              type="button"
              title={name}
              aria-pressed={panel === id}
              onClick={() => change((now) => togglePanel(now, id))}
            >
              <CityIcon name={icon} size={26} />
              <span>{name}</span>
            </button>
          ))}
        {children}
      </nav>
      {opened && (phone ? <TraySheet {...opened} /> : <TrayCard top={top} {...opened} />)}
    </>
  )
}

function Tray({ game, category }: { game: CityGame; category: CategoryId }) {
  const { sim, phone, controls, change, show } = game
  // A locked tile leaves the controls as they are and only shows the reason, as in "Landfill:
  // comes with the new charter." A tile marked "built" is still taken like an open one.
  const take = ({ name, tool, locked }: BuildTile) => {
    if (locked && locked !== 'built') show(`${name}: ${locked}.`, 'info')
    else change((now) => takeTool(now, tool, phone))
  }
  // The groups are worked out anew from the simulation on each render, so prices and locks follow
  // the city.
  return <ToolTiles groups={trayGroups(category, sim, phone)} tool={controls.tool} onTake={take} />
}

/** The menu on a phone: the panels, saving, and adding funds. */
function CityMenu({ game }: { game: CityGame }) {
  const { city, controls, change, save, open } = game
  // Wraps a task so that the tray closes before the task starts. It returns a handler, so nothing
  // runs until the press.
  const after = (task: () => void) => () => {
    change((now) => ({ ...now, tray: null }))
    task()
  }
  // If there is no such dialog, the button for adding funds is left out.
  const { funds } = CITY_DIALOGS
  return (
    <div className={styles.tiles} data-many="true">
      {CITY_PANELS.map(({ id, name, icon }) => (
        <button
          key={id}
          type="button"
          aria-pressed={controls.panel === id}
          onClick={() => change((now) => openPanel(now, id))}
        >
          <CityIcon name={icon} size={28} />
          <span>{name}</span>
        </button>
      ))}
      <button type="button" disabled={Boolean(city?.saving)} onClick={after(save)}>
        <CityIcon name="chain" size={28} />
        <span>{city?.saving ? 'Saving…' : 'Save to chain'}</span>
      </button>
      {funds && (
        <button type="button" onClick={after(() => open(funds))}>
          <CityIcon name="money" size={28} />
          <span>Add funds</span>
        </button>
      )}
    </div>
  )
}
