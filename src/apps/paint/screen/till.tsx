/*
 * Shows the message or tip, the cell being pointed at, and the buttons that clear or paint what
 * waits, with the price. The tool and message come from the studio's state, but costs, payees and
 * cells are read straight from the easel during rendering, so they are only as fresh as the last
 * render. The sum on the button is the one handed to `studio.paint`, which keeps the limit equal
 * to what the user saw.
 */
import { useSyncExternalStore } from 'react'
import { formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { isThumbed } from '#common/thumbed.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { colourText, keyOf } from '../canvas/cells.ts'
import { easel } from '../canvas/easel.ts'
import { toolOf } from '../tools/tools.ts'
import type { Studio } from './studio.ts'
import styles from './till.module.css'

/** "58, 92  #ffb052 · painted 2× · 3 sats to paint over". */
function cellText(x: number, y: number): string {
  const key = keyOf(x, y)
  const there = easel.painted.get(key)
  const waits = easel.waiting.get(key)
  if (!easel.isInside(x, y)) return `${x}, ${y}  outside the canvas`
  const what = there
    ? `${colourText(there.colour)} · painted ${there.count}× · ${there.count + 1} sats to paint over`
    : 'blank · 1 sat'
  // Compared with undefined, because black is 0 and would otherwise count as nothing waiting.
  return `${x}, ${y}  ${what}${waits === undefined ? '' : ` · ${colourText(waits)} waits`}`
}

/** The tool's tip or the latest message, and the button that paints, with its price. */
export function Till({ studio, readout }: { studio: Studio; readout: readonly [number, number] | null }) {
  const { tool, message, isBad, isPainting } = useSyncExternalStore(studio.subscribe, studio.state)
  const price = useBsvPrice()
  const { sats, count } = easel.cost()
  const { tip, touchTip } = toolOf(tool)
  // The touch tip is used only where the tool has one; otherwise the ordinary tip is shown.
  const isTouch = isThumbed()
  return (
    <div className={styles.till}>
      {readout && <small className={styles.readout}>{cellText(...readout)}</small>}
      <p role="status" data-bad={isBad || undefined} data-tip={!message || undefined}>
        {message || (isTouch && touchTip) || tip}
      </p>
      <div>
        <small className={styles.cost}>{count > 0 && price && formatUsd((sats / SATS_PER_BSV) * price.usd)}</small>
        <Button
          kind="quiet"
          title="Take back everything not painted yet (Undo brings it back)"
          disabled={count === 0 || isPainting}
          onClick={studio.clear}
        >
          Clear
        </Button>
        <Button
          kind="main"
          busy={isPainting}
          disabled={count === 0 || !easel.payees()}
          onClick={() => studio.paint(sats)}
        >
          {isPainting ? 'Painting…' : `Paint${count > 0 ? ` ${groupDigits(count)} · ${groupDigits(sats)} sats` : ''}`}
        </Button>
      </div>
    </div>
  )
}
