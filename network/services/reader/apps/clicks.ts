// The click race: every click is a record in a transaction of its own, and the board counts them off the chain.

import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import { isKnown, Refusal } from '../../../ledger/refusal.ts'
import { recordIn, textsIn } from '../../../service.ts'
import { housePayees } from '../names/names.ts'
import { allRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

/**
 * One click as its record tells it: `word` in the spelling of the writer, `at` in Unix seconds
 * taken from the record itself.
 */
interface Click {
  readonly word: string
  readonly txid: string
  readonly at: number
}

const MINUTE = 60
const WEEK = 7 * 86_400
/** 1 January 1970 was a Thursday. */
const FIRST_MONDAY = 4 * 86_400
const POSTED_MOST = 500

/**
 * Two spellings are one word if they differ only in case or outer spaces: " Duck" and "duck" are
 * counted together.
 */
const sameWord = (word: string) => word.trim().toLowerCase()

const clicksOf = (main: Ledger): Click[] =>
  allRecords(main).flatMap(({ txid, record }) =>
    record?.p === 'morvik-blast' && record.app === 'clicker' && typeof record.m === 'string'
      ? [{ word: record.m, txid, at: Number(record.t) }]
      : [],
  )

/** The most clicked word first. In a tie, it is the one that got there first. */
function standingOf(clicks: readonly Click[]) {
  const words = new Map<string, { word: string; n: number; last: number }>()
  for (const [i, { word }] of clicks.entries()) {
    // A word is shown as its first click spelled it, since later clicks change only `n` and
    // `last`.
    const known = words.get(sameWord(word)) ?? { word, n: 0, last: 0 }
    words.set(sameWord(word), { ...known, n: known.n + 1, last: i })
  }
  // `last` is the position of a word's latest click. After the clicks A, B, B, A both have two,
  // but B had them at position 2 and A at 3, so B leads.
  return [...words.values()].sort((a, b) => b.n - a.n || a.last - b.last).map(({ word, n }) => ({ word, n }))
}

type Standing = ReturnType<typeof standingOf>

/**
 * `behind` is the distance to the first place, 0 for the leader. With no word, or one without
 * clicks, the index is -1 and the result null.
 */
function placeOf(standing: Standing, word: string | null) {
  const at = word ? standing.findIndex((entry) => sameWord(entry.word) === sameWord(word)) : -1
  const own = standing[at]
  return own ? { ...own, place: at + 1, behind: (standing[0]?.n ?? own.n) - own.n } : null
}

function boardOf(main: Ledger, word: string | null) {
  const clicks = clicksOf(main)
  // Kept whole for `placeOf`, so that a word below the twenty listed ones still learns its place.
  const standing = standingOf(clicks)
  return {
    clicks: clicks.length,
    lastMinute: clicks.filter(({ at }) => unixNow() - at < MINUTE).length,
    words: standing.slice(0, 20),
    latest: clicks.slice(-20).reverse(),
    mine: placeOf(standing, word),
  }
}

/** The race runs from Monday to Monday. */
function raceOf(main: Ledger, word: string | null, rival: string | null) {
  // The remainder is the time since the latest Monday, 0:00 UTC. At 950,500 it is 604,900 %
  // 604,800 = 100, so the week began at 950,400.
  const start = unixNow() - ((unixNow() - FIRST_MONDAY) % WEEK)
  const clicks = clicksOf(main)
  const standing = standingOf(clicks.filter(({ at }) => at >= start))
  // The start belongs to the new week and is left out here, so no click counts in both.
  const before = clicks.filter(({ at }) => at >= start - WEEK && at < start)
  // Undefined if nobody clicked in the week before, and `last` is then undefined too.
  const [winner] = standingOf(before)
  const sum = (rows: Standing) => rows.reduce((all, { n }) => all + n, 0)
  return {
    week: { left: start + WEEK - unixNow() },
    standing: standing.slice(0, 10),
    clicks: sum(standing),
    mine: placeOf(standing, word) ?? undefined,
    rival: placeOf(standing, rival) ?? (rival ? { word: rival, n: 0 } : undefined),
    last: winner && { ...winner, clicks: before.length },
  }
}

/**
 * Swallows the refusal that says the ledger has the transaction already, so a repeated click does
 * not stop the batch. Other errors are passed on and end it.
 */
function take(main: Ledger, raw: string): void {
  try {
    main.accept(fromHex(raw))
  } catch (error) {
    if (!(error instanceof Refusal && isKnown(error))) throw error
  }
}

export const clicks: AppService<object> = {
  desk: () => ({}),
  routes: (world) => ({
    'GET /api/network/payees': () => {
      const { one, two } = housePayees(world).network
      return { one, two }
    },
    'GET /api/clicks': ({ query }) => boardOf(world.main, query.get('word')),
    // The miners usually have these clicks already. Any that they lack reach them this way.
    'POST /api/clicks': async (call) => {
      // All are taken before the board is counted, so the answer includes the clicks just sent.
      for (const raw of textsIn(await recordIn(call), 'raws', POSTED_MOST)) take(world.main, raw)
      return boardOf(world.main, call.query.get('word'))
    },
    'GET /api/clicks/race': ({ query }) => raceOf(world.main, query.get('word'), query.get('rival')),
  }),
}
