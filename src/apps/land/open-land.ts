// Payments for land go on when the user closes the window. If the window is opened again, it shows their progress.
// Otherwise, the user gets a message about each result.
import { announce } from '#common/events.ts'
import type { News } from '#ui/use-work.ts'
import { LandData } from './data/land-data.ts'
import { Founding, isUnderWay } from './deeds/founding.ts'
import { OwnDeeds } from './deeds/own-deeds.ts'
import { LandMap } from './map/land-map.ts'
import { Market } from './market/market.ts'
import type { Land } from './use-land.ts'

interface OpenLand {
  readonly land: Land
  readonly close: () => void
}

/** The state behind windows that were closed while a payment was under way. */
const left = new Set<OpenLand>()

/** Returns the state behind the land's window, and a function to call when the window closes. */
export function openLand(): { land: Land; leave: () => void } {
  const [kept] = left
  const opened = kept ?? newLand()
  left.delete(opened)
  return { land: opened.land, leave: () => leave(opened) }
}

function newLand(): OpenLand {
  const data = new LandData()
  const own = new OwnDeeds(data)
  const founding = new Founding(data, own)
  const market = new Market(data, own)
  const stops = [data.open(), founding.open(), ...[own, founding, market].map((store) => () => store.close())]
  return {
    land: { data, own, founding, market, map: new LandMap(data) },
    close: () => {
      for (const stop of stops) stop()
    },
  }
}

const isPaying = ({ founding, market }: Land): boolean => {
  const { run, step } = founding.now()
  return run?.running === true || isUnderWay(step) || market.now().busy !== null
}

function leave(opened: OpenLand): void {
  const { land, close } = opened
  if (!isPaying(land)) {
    close()
    return
  }
  left.add(opened)
  const { message } = land.data.facts
  const look = () => {
    if (isPaying(land)) return
    for (const stop of stops) stop()
    if (!left.delete(opened)) return
    for (const news of endOf(land, message)) announce('quenrix:told', news)
    close()
  }
  const stops = [land.founding.subscribe(look), land.market.subscribe(look)]
}

/**
 * Returns the messages about payments that have ended. Leaves out `before`, the message that the window already showed
 * when it closed.
 */
function endOf({ data, founding, market }: Land, before: string | null): News[] {
  const { run, step } = founding.now()
  const { message } = data.facts
  const toneOf = (failed: boolean) => (failed ? 'bad' : 'good')
  return [
    ...(run?.note ? [{ tone: toneOf(run.failed), text: run.note } as const] : []),
    ...(step?.note ? [{ tone: toneOf(step.failed), text: `Plot ${step.parcel}: ${step.note}` } as const] : []),
    ...(message && message !== before ? [{ tone: toneOf(market.now().hasFailed), text: message } as const] : []),
  ]
}
