/*
 * Tests the stores for chips, slips, money on tables and arcade tickets, all of which keep their
 * records in `localStorage`. `openTab` loads a fresh copy of the modules, so two tabs share the
 * stored records but not what the modules hold in memory. The short tests check one rule each. The
 * long one takes random steps in two tabs, cuts off writes in the middle of some, and compares the
 * player's total before and after.
 */
import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { formatChipUnits, formatDollars, toChipUnits } from '../rules/money.ts'

type Tab = Awaited<ReturnType<typeof openTab>>

/** Loads the casino's stores as a separate tab would. */
async function openTab() {
  // Without this, a second tab would get the modules of the first, with the same cache of headers.
  vi.resetModules()
  const [chips, slips, settle, blocks, owed, kept, requests, tickets] = await Promise.all([
    import('./chips.ts'),
    import('./slips.ts'),
    import('./settle.ts'),
    import('./blocks.ts'),
    import('./owed.ts'),
    import('./kept.ts'),
    import('#common/request.ts'),
    import('./tickets.ts'),
  ])
  // Has to come from the same fresh set of modules as `blocks.ts`, or the answer would be set on a
  // copy that nothing here asks.
  const { useRequest: answerRequests } = requests
  answerRequests(async () => Response.json(headers))
  return { ...chips, ...slips, ...settle, ...blocks, ...owed, ...kept, ...tickets }
}

const ME = '1Player'
const TIP = 200
/**
 * Any request is answered with all 201 headers, so a single `fetchRecentHeaders` makes every block
 * up to the tip known to that tab.
 */
const headers = Array.from({ length: TIP + 1 }, (_, height) => ({
  height,
  hash: (height + 1).toString(16).padStart(64, '0'),
  time: null,
}))

beforeEach(() => localStorage.clear())

test.each([
  ['-5', 0],
  ['abc', 0],
  ['12.9', 12],
])('stored chips "%s" are read as %i', async (text, units) => {
  localStorage.setItem(`casino.chips.v1:${ME}`, text)
  expect((await openTab()).chipsOf(ME)).toBe(units)
})

test('players cannot spend more chips than they have, and the ATM gives play chips only below $25', async () => {
  const { setChips, spendChips, chipsOf, atmHandout } = await openTab()
  setChips(ME, 45)
  expect(() => spendChips(ME, 100)).toThrow('You have $4.50 in chips; that needs $10.')
  // Amounts that are negative or less than one unit take nothing. Spending exactly what is left is
  // allowed.
  expect([spendChips(ME, -3), spendChips(ME, 0.4), spendChips(ME, 45)]).toEqual([45, 45, 0])
  setChips(ME, 249)
  // 249 units are $24.90, just under the limit, and the handout is $1,000. At exactly $25 the ATM
  // refuses.
  expect([atmHandout(ME).given, chipsOf(ME)]).toEqual([10_000, 10_249])
  setChips('', 250)
  expect(atmHandout('guest').why).toBe('The ATM hands out play chips when you are under $25. You have $25.')
})

test.each([
  [formatChipUnits(12_345), '$1,234.50'],
  [formatChipUnits(-3), '$0'],
  [formatDollars(1234.5), '$1,234.50'],
  [formatDollars(0.04), '$0'],
  [formatDollars(0.05), '$0.10'],
])('amounts: %s', (text, expected) => expect(text).toBe(expected))

test('bets at the same odds share a slip, each draw takes one ticket, and damaged slips are left out', async () => {
  const { addRaceBet, addLottoTicket, slipsOf, blocksNeeded, betsOnRace, ticketForDraw } = await openTab()
  const bet = { race: 100, post: 3, kind: 'win', amount: 5, odds: [9, 2] } as const
  addRaceBet(ME, bet)
  expect(addRaceBet(ME, { ...bet, amount: 2.5 }).amount).toBe(7.5)
  addRaceBet(ME, { ...bet, odds: [4, 1] })
  expect(betsOnRace(ME, 100)).toHaveLength(2)
  expect(addLottoTicket(ME, { draw: 102, picks: [9, 3], price: 1 })?.picks).toEqual([3, 9])
  expect(addLottoTicket(ME, { draw: 102, picks: [1], price: 1 })).toBe(null)
  // With the tip at 101, race 100 needs its own block and the one before. Draw 102 lies above the
  // tip, so its block is not asked for yet.
  expect([blocksNeeded(slipsOf(ME), 101), ticketForDraw(ME, 101)]).toEqual([[99, 100], null])

  const key = `casino.slips.v1:${ME}`
  const { bets, tickets } = JSON.parse(localStorage.getItem(key) ?? '')
  // Four kinds of damage: a post that is out of range, odds of three numbers, no slip at all, and
  // an amount stored as text. The good bet after them has to survive.
  const wrong = [{ ...bets[0], post: 9 }, { ...bets[0], odds: [1, 2, 3] }, null, { ...bets[0], amount: '5' }]
  localStorage.setItem(key, JSON.stringify({ bets: [...wrong, bets[0]], tickets: [{ ...tickets[0], picks: [4, 4] }] }))
  expect(slipsOf(ME)).toEqual({ bets: [bets[0]], tickets: [] })
})

test('bets and tickets are paid once their blocks are known, but not while the player watches the race', async () => {
  const tab = await openTab()
  tab.addRaceBet(ME, { race: 100, post: 1, kind: 'show', amount: 10, odds: [1, 1] })
  tab.addLottoTicket(ME, { draw: 101, picks: [1, 2, 3], price: 1 })
  // No headers have been read yet, so the race stays open although the tip is far past it.
  expect(tab.settleSlips(ME, TIP).races).toEqual([])
  await tab.fetchRecentHeaders()
  // Now the blocks are known, but the tip passed in is still below the race.
  expect(tab.settleSlips(ME, 99).races).toEqual([])
  const watching = tab.settleSlips(ME, TIP, { race: 100 })
  expect([watching.races.length, watching.draws.map(({ n }) => n)]).toEqual([0, [101]])
  const { races, back } = tab.settleSlips(ME, TIP)
  // A show bet wins if the horse is among the first three. $10 at 1 to 1 then brings back $20, the
  // stake included.
  const isPaid = (tab.raceRun(100)?.order.indexOf(1) ?? 9) < 3
  expect([races[0]?.staked, back]).toEqual([10, isPaid ? 20 : 0])
  expect(tab.chipsOf(ME)).toBe(toChipUnits(watching.back + back))
  expect(tab.slipsOf(ME)).toEqual({ bets: [], tickets: [] })
})

test('a bet is returned if its horse did not run, because the block before the race was replaced', async () => {
  const tab = await openTab()
  await tab.fetchRecentHeaders()
  // Takes the post of the winner, so only the wrong name keeps the bet from paying $100 at 9 to 1.
  const [post = 1] = tab.raceRun(100)?.order ?? []
  tab.addRaceBet(ME, { race: 100, post, horse: 'Somebody Else', kind: 'win', amount: 10, odds: [9, 1] })
  const { races, back } = tab.settleSlips(ME, TIP)
  expect([back, races.flatMap(tab.raceResultLines)]).toEqual([
    10,
    [`$10 TO WIN ON #${post} SOMEBODY ELSE: DID NOT RUN, BACK $10`],
  ])
})

test('tickets buy toys, and impossible numbers in the stored record are corrected', async () => {
  const { addTickets, arcadeRecordOf, tradeForPrize } = await openTab()
  const record = { tickets: '12.9', prizes: { kite: 2.5, bsv: 3, ball: -1, top: 20000 } }
  localStorage.setItem(`casino.arcade.v1:${ME}`, JSON.stringify(record))
  expect(arcadeRecordOf(ME)).toEqual({ tickets: 12, prizes: { kite: 2, top: 9999 } })
  // Parts of a ticket are dropped before adding: 12 + 0, then 12 + 237 = 249, one short of the
  // kite's price.
  expect([addTickets(ME, 0.5), addTickets(ME, 237.9)]).toEqual([12, 249])
  expect(() => tradeForPrize(ME, 'kite')).toThrow('Not enough tickets: the paper kite takes 250.')
  addTickets(ME, 1)
  expect(tradeForPrize(ME, 'kite')).toEqual({ tickets: 0, have: 3 })
})

/** Stands in for the browser's locks: an app holds its lock until it ends. */
function lendLocks() {
  const held = new Set<string>()
  vi.stubGlobal('navigator', {
    locks: {
      request: async (name: string, hold: () => Promise<void>) => {
        // The name counts as held until the promise from `hold` settles. Nobody queues here: a
        // second request for the same name would go straight through.
        held.add(name)
        await hold()
        held.delete(name)
      },
      query: async () => ({ held: [...held].map((name) => ({ name })) }),
    },
  })
}

/** How many more writes reach the device. Later ones are lost. */
let writesLeft = Number.POSITIVE_INFINITY
/**
 * Both kinds of write draw on one count, so the cut can fall between any two of them. Reads go on
 * working and a lost write throws nothing, so the code runs to its end as if it had succeeded.
 */
function mayEndWhileWriting() {
  for (const name of ['setItem', 'removeItem'] as const) {
    // Bound before the spy takes its place; otherwise the replacement would call itself.
    const write = localStorage[name].bind(localStorage) as (...args: string[]) => void
    vi.spyOn(localStorage, name).mockImplementation((...args: string[]) => {
      if (writesLeft-- > 0) write(...args)
    })
  }
}

/** Opens a casino that can have chips on its tables. */
async function openCasino(tab: Tab) {
  // Aborting this stands for the end of the app, which gives up the lock on its tables.
  const closing = new AbortController()
  const name = await tab.openTables(closing.signal)
  await tab.payOwed(ME)
  let onTable = 0
  const move = (dollars: number) =>
    tab.together(() => {
      // Throws when the chips don't suffice. It comes first, so neither the stored debt nor
      // `onTable` has changed by then.
      if (dollars > 0) tab.spendChips(ME, toChipUnits(dollars))
      else tab.addChips(ME, toChipUnits(-dollars))
      // Stores the new total on the table, not the difference: with $5 there, moving $3 more
      // stores 8.
      tab.keepOwed(ME, name, { dollars: onTable + dollars })
      onTable += dollars
    })
  return { tab, move, onTable: () => onTable, end: () => closing.abort() }
}

test('no chip is made or lost in 10,000 steps in two tabs, though the app often ends in the middle of one', async () => {
  lendLocks()
  mayEndWhileWriting()
  // The fixed seed gives the same steps in every run, so a failure can be repeated.
  const draw = mulberry32(35)
  const below = (n: number) => Math.floor(draw() * n)
  // Opened one after the other, because opening a tab resets the modules that the other would
  // still be loading.
  const tabs = [await openTab(), await openTab()]
  for (const tab of tabs) await tab.fetchRecentHeaders()
  const [reader] = tabs as [Tab, Tab]
  const casinos = await Promise.all(tabs.map(openCasino))

  // All that the player owns, in units: chips in hand plus what lies in bets, tickets and on
  // tables. $10 in chips, a $5 bet and a $2 ticket make 170.
  const held = () => {
    const { bets, tickets } = reader.slipsOf(ME)
    const owed = Object.values(JSON.parse(localStorage.getItem(`casino.owed.v1:${ME}`) ?? '{}')) as {
      dollars: number
    }[]
    const laid = [
      ...bets.map(({ amount }) => amount),
      ...tickets.map(({ price }) => price),
      ...owed.map(({ dollars }) => dollars),
    ]
    return reader.chipsOf(ME) + toChipUnits(laid.reduce((sum, dollars) => sum + dollars, 0))
  }

  let tip = 1
  let kills = 0
  let paid = 0
  for (let step = 0; step < 10_000; step++) {
    const at = below(2)
    const casino = casinos[at] as Awaited<ReturnType<typeof openCasino>>
    const { tab, move, onTable } = casino
    const dollars = 1 + below(400) / 10
    // Each step returns how much it adds to what the player owns, in units.
    const steps: (() => number)[] = [
      () => {
        move(dollars)
        return 0
      },
      () => {
        move(-Math.min(dollars, onTable()))
        return 0
      },
      () => {
        tab.together(() => {
          // The slip is written before the chips are taken. If the player can't pay, `together`
          // has to undo the slip, or the total would grow.
          const bet = {
            race: tip + below(3),
            post: 1 + below(8),
            kind: 'place',
            amount: dollars,
            odds: [3, 1],
          } as const
          tab.addRaceBet(ME, bet)
          tab.spendChips(ME, toChipUnits(dollars))
        })
        return 0
      },
      () => {
        tab.together(() => {
          // A second ticket for the same draw is refused with null, and then nothing may be
          // charged. The 20 units are its $2 price.
          if (tab.addLottoTicket(ME, { draw: tip + below(3), picks: [1, 2, 3, 4], price: 2 })) tab.spendChips(ME, 20)
        })
        return 0
      },
      () => {
        // Goes from 1 to 197 and round again. Bets reach at most two blocks further, to 199, so
        // their blocks are always among the known headers.
        if (below(10) === 0) tip = 1 + (tip % (TIP - 3))
        const { races, draws, back } = tab.settleSlips(ME, tip)
        const staked = [...races, ...draws].reduce((sum, one) => sum + one.staked, 0)
        if (back) paid++
        // Settled slips leave the total and winnings join it: $5 staked and $20 back adds 150
        // units, while a lost $5 takes off 50.
        return toChipUnits(back - staked)
      },
      () => tab.atmHandout(ME).given,
    ]
    const before = held()
    const ends = below(20) === 0
    // Lets through between none and five writes, so the app can end before the first one, in the
    // middle or after the last.
    if (ends) writesLeft = below(6)
    let change = 0
    try {
      change = steps[below(steps.length)]?.() ?? 0
    } catch (error) {
      expect(String(error)).toContain('in chips; that needs')
    }
    // Writes work again before the total is read, as they would for an app that is opened
    // afterwards.
    writesLeft = Number.POSITIVE_INFINITY
    // An app that ended in the middle has done the whole step or nothing.
    const after = held()
    // After a normal step only the full change will do. `change` stays 0 if the step threw.
    expect(ends ? [before, before + change] : [before + change]).toContain(after)
    if (!ends) continue
    kills++
    casino.end()
    // Opening again pays back what the ended casino had on its tables. That only moves money from
    // table to hand, so the total must stay the same.
    casinos[at] = await openCasino(tab)
    expect(held()).toBe(after)
  }
  // Guards against a run that proves little: about 500 ends are expected, and slips must really
  // have been paid.
  expect([kills > 300, paid > 100]).toEqual([true, true])
})
