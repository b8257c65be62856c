/*
 * Renders the held tool as a chip with its icon, name and price, which toolLabel works out again
 * from the tool and the city on each render, and leaves putting it down to onClear.
 */
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { CityTool } from '../../map/input/drag-actions.ts'
import type { CityState } from '../../sim/state.ts'
import { toolLabel } from './tiles.ts'
import styles from './tools.module.css'

/** The tool in hand, and the way to put it down. */
export function ToolChip({ tool, sim, onClear }: { tool: CityTool; sim: CityState; onClear: () => void }) {
  // Query has no chip: returning here also means that toolLabel is not asked about it.
  if (tool.k === 'query') return null
  const { icon, name, price } = toolLabel(tool, sim)
  return (
    <div className={styles.chip}>
      <CityIcon name={icon} size={20} />
      <b>{name}</b>
      <i>{price}</i>
      <IconButton label="Put the tool down" title="Put it down (Esc)" onClick={onClear}>
        <Icon name="close" size={18} />
      </IconButton>
    </div>
  )
}
