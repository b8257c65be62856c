// Painting with the user's own money: every pixel is paid for once, and never costs more than was shown.
import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { keyOf } from './cells.ts'
import { type Easel, newEasel } from './easel.ts'
import { paintAll, takeUpCutOff } from './painting.ts'

const RED = 0xff0000
const BLUE = 0x0000ff
const ann = person('ann')
let easel: Easel
/** What the wallet was asked to pay. Two equal requests are one payment. */
let sent: SendRequest[]
/** Called during each request to pay. Tests replace it to make something happen at that moment. */
let then: () => void

// The order counts here: `others([])` fills the easel just made, giving it bounds and payees even
// though no cell is painted. Without payees, `paintAll` would refuse before anything is sent.
// Clearing the storage removes paintings that an earlier test left unfinished.
beforeEach(() => {
  localStorage.clear()
  easel = newEasel()
  others([])
  sent = []
  then = () => {}
  use(ann)
})

/** Puts this identity in front. */
const use = ({ address, signRecord }: typeof ann) =>
  fakeFacade({
    wallet: {
      identityAddress: { address } as never,
      signRecord,
      send: (request) => {
        // The request is noted before `then` runs, so a payment whose answer gets lost still shows
        // up in `sent`.
        sent.push(request)
        then()
        return { txid: 'ab'.repeat(32) } as never
      },
    },
  })

/** Makes it look as if other people had painted these cells, each one `times` times. */
function others(cells: readonly (readonly [x: number, y: number, colour: number, times: number])[]): void {
  // The three arrays run in parallel: entry i of each describes the same cell.
  easel.take({
    bounds: { x0: 0, y0: 0, x1: 99, y1: 99 },
    payees: { payTo: '1House' },
    keys: Float64Array.from(cells, ([x, y]) => keyOf(x, y)),
    colours: Uint32Array.from(cells, ([, , colour]) => colour),
    counts: Uint32Array.from(cells, ([, , , times]) => times),
  })
}

/**
 * Fills rows of 100 cells from the top left, as one gesture. `draw(2001)` therefore ends with the
 * single cell (0, 20), which falls into a second record.
 */
function draw(cells: number): void {
  const stroke = new Map()
  for (let i = 0; i < cells; i++) easel.put(stroke, i % 100, Math.floor(i / 100), RED)
  easel.commit(stroke)
}

function recolour(colour: number, y = 0): void {
  const dot = new Map()
  easel.put(dot, 0, y, colour)
  easel.commit(dot)
}

/**
 * Without an argument, the price is read at the moment of the call, like a button that is up to
 * date. Tests of an outdated button pass the older price themselves.
 */
const paint = (shown = easel.cost().sats) => paintAll(easel, shown, () => {})
const sums = () => sent.map(({ satoshis }) => satoshis)

const lost = () => {
  throw new Failure('outcome-unknown', 'Nobody answered.')
}

const locked = () => {
  throw new Failure('locked', 'The wallet is locked.')
}

/**
 * Presses Paint this many seconds later. A record that is signed again by then has another date, so it needs a payment
 * of its own.
 */
async function paintLater(seconds: number) {
  // Only `Date` is faked, so real timers go on working while the payment is awaited.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1000 * seconds })
  return paint().finally(() => vi.useRealTimers())
}

test('a payment whose answer was lost is repeated unchanged, and no undo brings back what was painted', async () => {
  draw(3)
  then = lost
  await expect(paint()).rejects.toThrow('Nobody answered.')
  then = locked
  await expect(paintLater(1)).rejects.toThrow('locked')
  then = () => {}
  draw(5)
  // Five are shown and three are due from before, which leaves two for the new cells. That makes
  // three requests for 3 and one for 2.
  expect(await paintLater(2)).toEqual({ painted: 5 })
  easel.undo()
  easel.redo()
  expect([sums(), easel.waiting.size]).toEqual([[3, 3, 3, 2], 0])
  expect(sent[2]).toEqual(sent[0])
})

test('if the user switches wallets while painting, the other wallet does not pay for the rest', async () => {
  draw(2500)
  // The switch happens during the first payment, which still counts. The second part is then
  // stopped by `checkStillInFront`, before its payment, so its 500 pixels keep waiting.
  then = () => void use(person('ben'))
  await expect(paint()).rejects.toThrow('2,000 pixels were painted before that')
  expect([sums(), easel.waiting.size]).toEqual([[2000], 500])
})

test.each([
  ['by another identity', 2, person('ben')],
  ['after the wallet has forgotten it', 2 * 86_400, ann],
])('a payment that was cut off is not repeated %s', async (_, seconds, who) => {
  draw(3)
  then = lost
  await expect(paint()).rejects.toThrow()
  then = () => {}
  use(who)
  // Drawing again makes the same three red cells wait, and their 3 satoshis fit into the 5 shown.
  // So only the other identity or the two days that have passed keep the old payment from being
  // repeated.
  easel.takeBack()
  draw(5)
  expect(await paintLater(seconds)).toEqual({ painted: 5 })
  expect(sums()).toEqual([3, 5])
})

test('after a new start, the button includes the pixels whose payment was cut off, and they are paid for once', async () => {
  draw(3)
  then = lost
  await expect(paint()).rejects.toThrow()
  then = () => {}
  easel = newEasel()
  others([])
  // The new easel knows nothing of the three pixels until they are put back. Together with the
  // blue one they make the price of 4, of which 3 go to the repeated payment and 1 to a new one.
  expect(await takeUpCutOff(easel)).toBe(true)
  recolour(BLUE, 9)
  expect(easel.cost().sats).toBe(4)
  expect(await paintLater(2)).toEqual({ painted: 4 })
  expect([sums(), sent[1]]).toEqual([[3, 3, 1], sent[0]])
})

test('pixels that were taken back after their payment was cut off are not paid for with the next ones', async () => {
  draw(3)
  then = lost
  await expect(paint()).rejects.toThrow()
  then = () => {}
  easel.takeBack()
  // Four pixels, so that the 3 satoshis still due would fit into the price. The old payment is
  // left out because none of its cells waits any more, not because of its amount.
  for (const y of [5, 6, 7, 8]) recolour(BLUE, y)
  expect(await paintLater(2)).toEqual({ painted: 4 })
  expect(sums()).toEqual([3, 4])
})

test('a payment that was cut off is not repeated if the button names a smaller amount', async () => {
  draw(30)
  then = lost
  await expect(paint()).rejects.toThrow()
  then = () => {}
  easel.takeBack()
  draw(5)
  // The old payment of 30 is above the 5 shown, and 25 of its cells no longer wait.
  expect(await paint()).toEqual({ painted: 5 })
  expect(sums()).toEqual([30, 5])
})

test.each<[string, () => unknown, object, number[]]>([
  ['became dearer', () => others([[0, 0, BLUE, 2]]), { dearer: 2003 }, []],
  [
    'became dearer while the first part was paid',
    () => (then = () => others([[0, 20, BLUE, 1]])),
    { dearer: 2 },
    [2000],
  ],
  ['has its colour by now', () => others([[0, 0, RED, 7]]), { painted: 2000 }, [2000]],
])('the user never pays more than the button said: a pixel %s', async (_, meanwhile, end, left) => {
  draw(2001)
  // The price is taken before `meanwhile` changes the canvas. In the first case, cell (0, 0) then
  // costs 3 instead of 1, so 2001 becomes 2003. In the last case it costs nothing, is settled
  // without payment and isn't counted as painted.
  const { sats } = easel.cost()
  meanwhile()
  expect(await paint(sats)).toEqual(end)
  expect(sums()).toEqual(left)
})

test('a colour that is chosen while its pixel is being painted waits, even if the canvas still shows that colour', async () => {
  others([[0, 0, BLUE, 1]])
  draw(1)
  // The canvas still shows blue at this moment, but red is being paid for, so the choice of blue
  // must not be dropped as needless. Red is the second coat, so blue on top of it is the third and
  // costs 3.
  then = () => recolour(BLUE)
  expect(await paint()).toEqual({ painted: 1 })
  expect([easel.colourAt(0, 0), easel.cost()]).toEqual([BLUE, { sats: 3, count: 1 }])
})

test.each<[string, () => unknown, number]>([
  ['taken back', () => easel.takeBack({ x0: 0, y0: 20, x1: 0, y1: 20 }), 0],
  ['given another colour', () => recolour(BLUE, 20), 1],
])(
  'a pixel that was %s while the first part was paid for is not painted in its old colour',
  async (_, change, waits) => {
    draw(2001)
    // The change hits (0, 20), the only cell of the second part. That part is then empty and gets
    // neither a signature nor a payment.
    then = change
    expect(await paint()).toEqual({ painted: 2000 })
    expect([sums(), easel.waiting.size]).toEqual([[2000], waits])
  },
)

test('nothing is paid if the device has no room to note it', async () => {
  draw(3)
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  // The signed painting has to be stored before the wallet is asked to pay. If storing fails, no
  // request may go out.
  await expect(paint()).rejects.toThrow('no room left')
  expect(sums()).toEqual([])
})
