import { WorldSign, type WorldSignName } from '#games/rooms/frame/world-sign.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import type { OasisBuilding, OasisLayout } from '../layout/layout.ts'
import type { OasisTarget } from '../layout/walking.ts'
import { Panel } from '../panel/panel.tsx'
import styles from './city.module.css'
import { ARENA_HUE, doorWords, GATE_HUE } from './targets.ts'

interface DoorPanelProps {
  readonly target: OasisTarget
  readonly layout: OasisLayout
  readonly onOpen: () => void
  readonly onEnter: () => void
  readonly onHeight: (pixels: number) => void
}

/** Names the house, gate or arena in front of the player, with buttons to open it. */
export function DoorPanel({ target, layout, onOpen, onEnter, onHeight }: DoorPanelProps) {
  const { title, line, enter, opens } = doorWords(target, layout)
  const { building, gate } = target
  const behind = building ?? layout.buildings.find(({ app }) => app.id === gate?.to)
  return (
    <Panel
      title={title}
      line={line}
      onHeight={onHeight}
      label="At a door"
      hue={building?.hue ?? (gate ? GATE_HUE : ARENA_HUE)}
      picture={<DoorPicture building={behind} otherwise={gate ? 'walk' : 'fist'} />}
    >
      {opens && (
        <Button title={`Open ${title} itself`} onClick={onOpen}>
          Open
        </Button>
      )}
      <Button kind="main" onClick={onEnter}>
        {enter}
      </Button>
    </Panel>
  )
}

/**
 * Shows a picture of a civic building, a plus for the empty lot, or the app's own icon. The arena, and gates to apps
 * without a house, get the sign `otherwise`.
 */
function DoorPicture({ building, otherwise }: { building: OasisBuilding | undefined; otherwise: WorldSignName }) {
  if (!building) return <WorldSign name={otherwise} />
  if (building.civic) return <img src={`./ravid/${building.civic}.webp`} alt="" className={styles.front} />
  return building.lot ? <Icon name="add" size={28} /> : <AppGlyph entry={building.app} />
}
