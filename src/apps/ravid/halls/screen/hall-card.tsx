import { announce } from '#common/events.ts'
import { WorldSign } from '#games/rooms/frame/world-sign.tsx'
import { readInDravo } from '#people/sites/on-chain.ts'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import type { OasisBuilding } from '../../layout/layout.ts'
import { Panel } from '../../panel/panel.tsx'
import { type HallPlace, type HallSlot, type InsideHall, tiesPlace } from '../hall.ts'
import type { HallTarget } from '../walking.ts'

interface HallCardProps {
  readonly target: HallTarget
  readonly hall: InsideHall
  readonly building: OasisBuilding
  /** Whether this is the first hall, from which the way back leads to the street. */
  readonly isFirst: boolean
  /** The address of the picture that hangs in the frame; undefined if there is none, or until it is loaded. */
  readonly picture: string | undefined
  readonly onGo: (place: HallPlace) => void
  readonly onBack: () => void
  readonly onOpenApp: () => void
  readonly onClose: () => void
  readonly onHeight: (pixels: number) => void
}

/** Describes the door or frame that the player faces or has pressed, with buttons for it. */
export function HallCard({ target, hall, building, isFirst, picture, onHeight, ...on }: HallCardProps) {
  const { app, hue } = building
  const common = { hue, onHeight }
  if (target.app)
    return (
      <Panel {...common} label={app.name} picture={<AppGlyph entry={app} />} title={app.name} line={app.note}>
        <Button kind="main" onClick={on.onOpenApp}>
          {hall.ahead}
        </Button>
      </Panel>
    )
  if (target.back)
    return (
      <Panel
        {...common}
        label="A door"
        picture={<Icon name="back" size={26} />}
        title={hall.back}
        line={isFirst ? 'back to the street' : 'the way you came'}
      >
        <Button kind="main" onClick={on.onBack}>
          {isFirst ? 'Out to the city' : 'Go back'}
        </Button>
      </Panel>
    )
  const { slot } = target
  const sign = slot.to ? <WorldSign name="walk" /> : <WorldSign name="map" />
  return (
    <Panel {...common} label={slot.label} picture={sign} title={slot.label} line={lineOf(slot)} whole={picture}>
      <SlotButtons slot={slot} onGo={on.onGo} onClose={on.onClose} />
    </Panel>
  )
}

function lineOf({ note, node }: HallSlot): string {
  return [note, ...(node.about && !note.startsWith('tied by') ? [node.about] : [])].filter(Boolean).join(' · ')
}

function SlotButtons({ slot, onGo, onClose }: { slot: HallSlot } & Pick<HallCardProps, 'onGo' | 'onClose'>) {
  const { to, subject, label, node } = slot
  const page = node.kind === 'item' && /^https?:/i.test(node.open ?? '') ? node.open : undefined
  return (
    <>
      {subject && <Button onClick={() => void readInDravo(subject)}>Read in Dravo</Button>}
      {page && <Button onClick={() => announce('quenrix:open', { url: page, title: label })}>Open on chain</Button>}
      {subject && !to && !node.center && (
        <Button kind="main" onClick={() => onGo(tiesPlace(subject))}>
          What it is tied to
        </Button>
      )}
      {to && (
        <Button kind="main" onClick={() => onGo(to)}>
          Go through
        </Button>
      )}
      {!to && !subject && !page && <Button onClick={onClose}>Close</Button>}
    </>
  )
}
