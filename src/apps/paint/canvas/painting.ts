// Painting: signed records with pixels in them, each with a payment of its own. What was signed is kept until its
// outcome is known, and sent again unchanged, so that no pixel is paid for twice.
import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { networkOutputs } from '#chain/payments/network-split.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { ordersOf } from '#common/paying/orders.ts'
import { allOf, anything, count, record, text } from '#common/shape.ts'
import { counted } from '#common/texts/numbers.ts'
import { orderId } from '#people/paying/one-purchase.ts'
import { paymentTo } from '#people/paying/pay-network.ts'
import { type PaidOnce, payOnce } from '#people/paying/pay-once.ts'
import { checkStillInFront } from '#people/signer.ts'
import { type Colour, colourOf, colourText, type Key, keyOf, xOf, yOf } from './cells.ts'
import type { Changes, Easel } from './easel.ts'

type Pixel = readonly [x: number, y: number, colour: string]

const PIXELS_MOST = 2000
const BYTES_MOST = 60_000

const begun = ordersOf(
  'paint',
  'what is being painted',
  record({ signed: anything, pixels: anything, outputs: allOf(record({ address: text, sats: count })) }),
)
type Begun = ReturnType<typeof begun.open>[number]

/** Splits pixels, row by row, into records as large as the network accepts. */
export function batchesOf(waiting: Iterable<readonly [Key, Colour]>): Pixel[][] {
  const pixels = [...waiting].map(([key, colour]): Pixel => [xOf(key), yOf(key), colourText(colour)])
  pixels.sort((a, b) => a[1] - b[1] || a[0] - b[0])
  const batches: Pixel[][] = []
  let batch: Pixel[] = []
  let bytes = 0
  for (const pixel of pixels) {
    const size = JSON.stringify(pixel).length + 1
    if (batch.length === 0 || batch.length === PIXELS_MOST || bytes + size > BYTES_MOST) {
      batch = []
      bytes = 0
      batches.push(batch)
    }
    batch.push(pixel)
    bytes += size
  }
  return batches
}

const priceOf = (easel: Easel, batch: readonly Pixel[]): number =>
  batch.reduce((sum, [x, y]) => sum + (easel.painted.get(keyOf(x, y))?.count ?? 0) + 1, 0)

const cellsOf = (pixels: readonly Pixel[]) => pixels.map(([x, y, colour]) => [keyOf(x, y), colourOf(colour)] as const)

/** A painting that was signed, but whose payment may never have left the wallet. */
async function cutOff(): Promise<Begun | undefined> {
  const { address } = await window.quenrix.wallet.identityAddress()
  return begun.open(orderId(address, []))[0]
}

/**
 * Easels that have been checked for an unfinished painting. Check each only once, because the user may have cleared
 * what was put back.
 */
const takenUp = new WeakSet<Easel>()

/**
 * If the app ended while it was painting, puts the pixels of that painting back on the easel, where they count for the
 * price again. Returns whether it put any back.
 */
export async function takeUpCutOff(easel: Easel): Promise<boolean> {
  if (takenUp.has(easel)) return false
  takenUp.add(easel)
  const open = await cutOff()
  const changes: Changes = new Map()
  for (const [key, colour] of open ? cellsOf(open.said.pixels as Pixel[]) : [])
    easel.put(changes, xOf(key), yOf(key), colour)
  easel.commit(changes)
  return changes.size > 0
}

/**
 * Whether the user still wants an unfinished painting: some of its pixels are waiting, and none was taken back or given
 * another colour.
 */
function isWanted({ painted, waiting }: Easel, { said: { pixels } }: Begun): boolean {
  const cells = cellsOf(pixels as Pixel[])
  const waits = ([key, colour]: (typeof cells)[number]) => waiting.get(key) === colour
  return cells.some(waits) && cells.every((cell) => waits(cell) || painted.get(cell[0])?.colour === cell[1])
}

/**
 * Paints everything that is waiting. `shown` is the price on the button. Returns how many pixels were painted. If the
 * price has gone up, stops and returns what the remaining pixels cost now.
 */
export async function paintAll(
  easel: Easel,
  shown: number,
  tell: (step: string) => void,
): Promise<{ readonly painted: number } | { readonly dearer: number }> {
  const { address } = await window.quenrix.wallet.identityAddress()
  takenUp.add(easel)
  let painted = 0
  /** How many more satoshis may be paid. */
  let agreed = shown
  try {
    const open = await cutOff()
    const due = open?.said.outputs.reduce((sum, output) => sum + output.sats, 0) ?? 0
    if (open && due <= shown && isWanted(easel, open)) {
      tell('Finishing what was being painted…')
      const pixels = open.said.pixels as Pixel[]
      const { isFromBefore } = await pay(open)
      if (!isFromBefore) agreed -= due
      easel.settle(cellsOf(pixels))
      painted += pixels.length
    }
    const payees = easel.payees()
    if (!payees) throw new Failure('refused', 'The canvas is not taking paint just now. Nothing was spent.')
    const { sats } = easel.cost()
    if (sats > agreed) return { dearer: sats }
    // Cells that already show the colour cost nothing and need no payment.
    const done = [...easel.waiting].filter(([key, colour]) => easel.painted.get(key)?.colour === colour)
    if (done.length > 0) easel.settle(done)
    await agreeToNetwork('paint', payees, sats)
    const batches = batchesOf(easel.waiting)
    agreed = sats
    for (const [i, batch] of batches.entries()) {
      // While the earlier parts were being paid for, some of these pixels may have been taken back or given another
      // colour.
      const pixels = batch.filter(([x, y, colour]) => easel.waiting.get(keyOf(x, y)) === colourOf(colour))
      if (pixels.length === 0) continue
      const price = priceOf(easel, pixels)
      // The canvas is read again while it is being painted, so prices may rise. All parts together must not cost more
      // than was agreed to.
      if (price > agreed) return { dearer: easel.cost().sats }
      agreed -= price
      const part = batches.length > 1 ? `part ${i + 1} of ${batches.length}: ` : ''
      tell(`Painting ${part}${counted(pixels.length, 'pixel')} for ${counted(price, 'sat')}…`)
      const cells = cellsOf(pixels)
      const endPaying = easel.startPaying(cells)
      try {
        const signed = await window.quenrix.wallet.signRecord({
          p: 'morvik-assert',
          type: 'paint',
          payload: { px: pixels, pay: 'self' },
        })
        await checkStillInFront(address)
        await pay({
          id: orderId(address, []),
          at: now(),
          said: { signed, pixels, outputs: [...networkOutputs(payees, price)] },
        })
        easel.paid(cells)
      } finally {
        endPaying()
      }
      painted += pixels.length
    }
    return { painted }
  } catch (error) {
    if (painted === 0) throw error
    const said = `(${counted(painted, 'pixel')} ${painted === 1 ? 'was' : 'were'} painted before that; the rest still wait.)`
    throw new Failure(codeOf(error) ?? 'busy', `${error instanceof Error ? error.message : error} ${said}`)
  }
}

function pay(painting: Begun): Promise<PaidOnce> {
  const { signed, outputs } = painting.said
  const note = { lockingScriptHex: recordScript('morvik-assert', signed as object), satoshis: 0 }
  return begun.pay(painting, async () => payOnce({ ...paymentTo(outputs, [note]), purpose: 'Paint' }))
}
