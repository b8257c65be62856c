/*
 * Draws the groups of a tray as sections of buttons, one per tile. It keeps no state: the pressed
 * look follows from comparing each tile's tool with the one in hand, and a click hands the whole
 * tile to onTake.
 */
import { CityIcon } from '../../icons/city-icon.tsx'
import type { CityTool } from '../../map/input/drag-actions.ts'
import { sameTool } from './catalogue.ts'
import type { BuildTile } from './tiles.ts'
import styles from './tools.module.css'
import type { TrayGroup } from './trays.ts'

interface ToolTilesProps {
  groups: readonly TrayGroup[]
  tool: CityTool
  /**
   * Gets locked tiles too: only a tile locked as 'built' has a disabled button, so one that still
   * waits for people or an era arrives here with its reason in `locked`.
   */
  onTake: (tile: BuildTile) => void
}

/**
 * A locked tile gets its reason in brackets at the end, such as "(at 8,000 people)".
 */
const tipOf = ({ name, price, about, locked }: BuildTile) =>
  `${name}: ${price}. ${about}${locked ? ` (${locked})` : ''}`

/** What lies in a tray. */
export const ToolTiles = ({ groups, tool, onTake }: ToolTilesProps) =>
  groups.map(({ title, tools, note }, at) => (
    <section key={title ?? at} className={styles.group} aria-label={title}>
      {title && <h3>{title}</h3>}
      {tools.length > 0 && (
        <div className={styles.tiles} data-many={tools.length > 2}>
          {tools.map((tile) => (
            <button
              key={tile.id}
              type="button"
              aria-pressed={sameTool(tile.tool, tool)}
              disabled={tile.locked === 'built'}
              data-locked={tile.locked !== null}
              title={tipOf(tile)}
              onClick={() => onTake(tile)}
            >
              <span className={styles.sign}>
                <CityIcon name={tile.icon} size={28} />
                {tile.locked && tile.locked !== 'built' && <CityIcon name="lock" size={14} />}
              </span>
              <span>
                {tile.name}
                <small>{tile.locked ?? tile.price}</small>
              </span>
            </button>
          ))}
        </div>
      )}
      {note && <p>{note}</p>}
    </section>
  ))
