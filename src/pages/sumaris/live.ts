// Shows the network as it happens: every few seconds, new records light up the stars that they belong to, and lines of
// text say what was written.
import { every, later } from '#common/clock.ts'
import { jsonOf, listIn, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerBase } from '../reader.ts'
import { type Level, type Place, type Star, tellingOf } from './level.ts'
import { askLevel, isLevel } from './load.ts'
import { pulse, spark, tell } from './sky/pulses.ts'
import { view } from './view.ts'
import { refreshPanel } from './words/panel.ts'
import { APPS, type Happening, happeningOf } from './words/telling.ts'

const FIRST_MS = 1500
const ROUND_MS = 5000
const BRAIN_MS = 20_000
const PAGE = 50
/** How many new records can light up stars in one round, and how many of these can get a line of text. */
const MOST = 12
const MOST_TOLD = 4

interface Entry {
  readonly id: number
  readonly tag: string
  readonly record: Readonly<Record<string, unknown>>
}

let newestSeenId = 0
/**
 * The paths of the levels between the top and "quenrix", the level with the network's own apps. null until they are
 * asked for, and again if that fails.
 */
let wayDown: readonly string[] | null = null
let isAsking = false

export function startLive() {
  later(FIRST_MS, liveRound)
  every(ROUND_MS, liveRound)
  every(BRAIN_MS, refreshBrain)
}

async function liveRound() {
  if (isAsking || document.hidden) return
  isAsking = true
  try {
    if (!wayDown) {
      wayDown = []
      void readWayDown()
    }
    if (newestSeenId === 0) newestSeenId = (await newest('limit=1'))[0]?.id ?? 0
    else show(await newest(`after=${newestSeenId}&limit=${PAGE}`))
  } catch {
    // The next round asks again.
  } finally {
    isAsking = false
  }
}

async function newest(query: string): Promise<Entry[]> {
  const answer = await jsonOf(await request(`${readerBase()}/api/quelvistor/records?${query}`))
  return listIn(pick(answer, 'records')).flatMap((row) => {
    const id = pick(row, 'id')
    const tag = pick(row, 'tag')
    const record = pick(row, 'record')
    const isRecord = typeof record === 'object' && record !== null
    return typeof id === 'number' && typeof tag === 'string' && isRecord ? [{ id, tag, record: { ...record } }] : []
  })
}

async function readWayDown() {
  try {
    const trail = pick(await jsonOf(await askLevel('quenrix')), 'trail')
    wayDown = (trail as Place[]).map(({ at }) => String(at)).filter(Boolean)
  } catch {
    // The next round asks again. Until then, the clusters that lead to these levels don't light up.
    wayDown = null
  }
}

function show(entries: readonly Entry[]) {
  const fresh = entries.filter(({ id }) => id > newestSeenId)
  newestSeenId = Math.max(newestSeenId, ...fresh.map(({ id }) => id))
  const happenings = fresh.slice(-MOST).flatMap(({ tag, record }) => happeningOf(tag, record) ?? [])
  for (const { app, words } of happenings.slice(0, MOST_TOLD)) tell(APPS[app].name, words, APPS[app].hue)
  const { level } = view
  if (!level) return
  for (const [i, happening] of happenings.entries()) {
    const { hue } = APPS[happening.app]
    const named = happening.subjects.flatMap((id) => level.stars.find((star) => star.id === id) ?? [])
    // Records that arrive together light up one after another.
    pulse(level, [...new Set([...named, ...onTheWay(level, happening)])], hue, 0.12 * (i + 1))
    const [from, to] = named
    if (from && to && from !== to) spark(level, from, to, hue)
  }
}

/**
 * The stars that lead to the level where a record was written. For posts/2026-10, those are the stars of "posts", of
 * that month, and of all levels above.
 */
function onTheWay(level: Level, { path }: Happening): Star[] {
  if (!path) return []
  const steps = path.split('/').map((_, i, parts) => parts.slice(0, i + 1).join('/'))
  const lit = new Set([...(wayDown ?? []), 'quenrix', ...steps])
  return level.stars.filter((star) => star.at && star.at !== level.at && lit.has(star.at))
}

let isRefreshing = false

/**
 * Reads again how much of the assistant's model is on chain, and what the map says about it, because that may change
 * while the user watches. The stars stay where they are.
 */
async function refreshBrain() {
  const { level } = view
  if (!level || !/^brain(\/|$)/.test(level.at) || isRefreshing || document.hidden) return
  isRefreshing = true
  try {
    const answer = await askLevel(level.at)
    const body: unknown = await jsonOf(answer)
    if (!answer.ok || !isLevel(body)) return
    const told = new Map(body.nodes.map((node) => [String((node as { id?: unknown } | null)?.id), tellingOf(node)]))
    for (const star of level.stars) Object.assign(star, told.get(star.id))
    if (view.level === level) refreshPanel()
  } catch {
    // The next try is in twenty seconds.
  } finally {
    isRefreshing = false
  }
}
