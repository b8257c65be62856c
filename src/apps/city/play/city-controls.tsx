// The bars, news, hints, tools and panels over the map of a city.
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { CityIcon } from '../icons/city-icon.tsx'
import type { CitySpeed } from '../saves/device/copy.ts'
import { countNoun } from '../words.ts'
import { EMPTY_HANDS, openPanel, takeTool } from './controls.ts'
import type { CityGame } from './game.ts'
import { CityPanel } from './panels/city-panel.tsx'
import { MapLegend } from './panels/reports/map-legend.tsx'
import styles from './play.module.css'
import type { SaveLine } from './saving/save-line.ts'
import { type Banner, SmallBanner } from './told/banners.tsx'
import { firstStep, moveHint } from './told/first-steps.ts'
import { NewsTicker } from './told/news-ticker.tsx'
import { sameTool } from './tools/catalogue.ts'
import { toolLabel } from './tools/tiles.ts'
import { ToolBar } from './tools/tool-bar.tsx'
import { ToolChip } from './tools/tool-chip.tsx'
import { DemandMeter } from './top/demand-meter.tsx'
import { TopBar } from './top/top-bar.tsx'

/**
 * CityScreen passes onSpeed as null for a visited city. The note and banner props aren't used by
 * CityControls itself, which hands them on to Told.
 */
interface CityControlsProps {
  game: CityGame
  speed: CitySpeed
  onSpeed: ((speed: CitySpeed) => void) | null
  save: SaveLine
  /** What to tell the player about the city that has just opened; "" for nothing. */
  note: string
  onReadNote: () => void
  banners: readonly Banner[]
  onReadBanner: (id: number) => void
}

/**
 * The rest parameter `told` gathers the props that aren't named here: note, onReadNote, banners
 * and onReadBanner. They are spread into Told as they are, so a prop added to the interface but
 * not named here ends up there too.
 */
export function CityControls({ game, speed, onSpeed, save, ...told }: CityControlsProps) {
  const { sim, phone, reports, controls, change } = game
  const { tool, tray } = controls
  // Uses openPanel rather than togglePanel, so a second press on the news or the alarm leaves the
  // panel open. It also closes an open tray and clears the marked tile and building.
  const open = (id: string) => change((now) => openPanel(now, id))
  return (
    <>
      <div className={styles.above}>
        <TopBar game={game} speed={speed} onSpeed={onSpeed} save={save} />
        <NewsTicker lines={reports.headlines} phone={phone} onOpen={() => open('news')} />
        <Told
          game={game}
          isPaused={speed === 'pause' && game.city?.isNew === false}
          onAdvisors={() => open('advisors')}
          {...told}
        />
      </div>
      <ToolBar game={game}>{!phone && <DemandMeter demand={sim.demand} />}</ToolBar>
      {!tray && (
        <ToolChip tool={tool} sim={sim} onClear={() => change((now) => takeTool(now, EMPTY_HANDS.tool, phone))} />
      )}
      <CityPanel game={game} />
    </>
  )
}

/**
 * The picked props keep their types from CityControlsProps, so a change there carries over to
 * Told.
 */
type ToldProps = Pick<CityControlsProps, 'game' | 'note' | 'onReadNote' | 'banners' | 'onReadBanner'> & {
  /**
   * True only for a founded city of the player's own. A visited city has the speed "pause" as
   * well, but its `city` is null, so `isNew === false` fails and no "Paused" is shown.
   */
  isPaused: boolean
  onAdvisors: () => void
}

/** Notes, news and hints, below the city's bar. */
function Told({ game, isPaused, note, onReadNote, banners, onReadBanner, onAdvisors }: ToldProps) {
  const { sim, city, phone, reports, controls, change } = game
  // While an overlay is on, its legend takes a line here and the move hint is left out. The legend
  // is hidden while the "maps" panel is open.
  const { overlay } = controls
  // On a phone a panel or tray leaves a strip of the map, and no room for hints.
  const hasRoom = !(phone && (controls.panel || controls.tray))
  // Advice needs room on the screen and a city that the player holds and has founded. Visitors
  // have no `city`, and a new city has nothing to advise on until it is paid for.
  const isAdvised = hasRoom && city && !city.isNew
  const step = isAdvised ? firstStep(sim) : null
  // The hint about moving shows only with the query tool in hand and no overlay on. It shares one
  // line with "Paused": with both, they are joined by a dot, and with neither, the line isn't
  // drawn.
  const hint = isAdvised && controls.tool.k !== 'query' && !overlay ? moveHint(sim, phone) : null
  return (
    <div className={styles.told} data-tight={!hasRoom || undefined}>
      {phone && hasRoom && <DemandMeter demand={sim.demand} />}
      <div className={styles.lines}>
        {note && (
          <p className={styles.note} role="status">
            <CityIcon name={city ? 'chain' : 'eye'} size={20} />
            <span>{note}</span>
            <IconButton label="Dismiss" onClick={onReadNote}>
              <Icon name="close" size={16} />
            </IconButton>
          </p>
        )}
        {hasRoom && (isPaused || hint) && (
          <span className={styles.paused}>{[isPaused && 'Paused', hint].filter(Boolean).join(' · ')}</span>
        )}
        <SmallBanner banners={banners} onDone={onReadBanner} />
        {overlay && controls.panel !== 'maps' && (
          <div className={styles.note}>
            <MapLegend overlay={overlay} />
            <IconButton label="Back to the city" onClick={() => change((now) => ({ ...now, overlay: null }))}>
              <Icon name="close" size={16} />
            </IconButton>
          </div>
        )}
        {step && (
          <button
            type="button"
            className={styles.step}
            // A press takes the tool of this step. If the player already holds that tool, there is nothing to press.
            disabled={sameTool(step.tool, controls.tool)}
            onClick={() => change((now) => takeTool(now, step.tool, phone))}
          >
            <CityIcon name={toolLabel(step.tool, sim).icon} size={24} />
            <span>{step.text}</span>
          </button>
        )}
      </div>
      {reports.alarms > 0 && controls.panel !== 'advisors' && (
        <button
          type="button"
          className={styles.alarm}
          title="The advisors are worried"
          aria-label={`${countNoun(reports.alarms, 'alarm')} from the advisors`}
          onClick={onAdvisors}
        >
          <CityIcon name="alert" size={22} />
          {reports.alarms}
        </button>
      )}
    </div>
  )
}
