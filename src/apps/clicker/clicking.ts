// Puts the user's clicks on chain, one transaction each, and tells the network about them. Clicks that are still
// waiting when the screen closes are not sent.
import { every, later, now, pause } from '#common/clock.ts'
import { cleanErrorText, codeOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { ClickRun } from '#common/types/facade-wallet.ts'
import { askBoard, type ClickBoard, type HeldBoard, mergeBoard, reportClicks, WORD_MOST } from './board.ts'
import { askPayees, type Payee } from './payees.ts'
import {
  type Badge,
  type ClickStats,
  clickLevel,
  NO_STREAK,
  newBadges,
  nextStreak,
  pressRate,
  readBadges,
  readLife,
  STREAK_GAP_MS,
  streakCall,
} from './rules/game.ts'
import { isSameWord } from './rules/race.ts'
import { type Milestone, milestonesCrossed } from './rules/trip.ts'
import { countOf, unitText } from './rules/words.ts'

/** The sounds and effects that go with the clicks. */
export interface Feel {
  press(row: number, call: string | null): void
  burst(count: number): void
  auto(): void
  level(level: number, life: number): void
  badges(won: readonly Badge[]): void
  milestone(mark: Milestone, word: string): void
  failure(): void
}

type ClickKind = 'press' | 'many' | 'auto'

interface Waiting {
  readonly word: string
  readonly n: number
}

const KEYS = {
  word: 'quenrix.clicker.word',
  next: 'quenrix.clicker.next',
  life: 'quenrix.clicker.life',
  badges: 'quenrix.clicker.badges',
} as const

const AUTO_MOST = 1000
const BATCH = 500
const TRIES = 5
const BOARD_MS = 5000

const clean = (typed: string) => typed.replace(/\s+/g, ' ').trim()

const firstState = () => ({
  typed: readStored(KEYS.word) ?? 'gm',
  /** Clicks that wait to be given to the wallet. Clicks in a row for the same word share an entry. */
  queue: [] as readonly Waiting[],
  /** The clicks that the wallet is sending. */
  flying: { word: '', n: 0 } as Waiting,
  onChain: 0,
  lost: 0,
  sats: 0,
  /** The newest first. */
  recent: [] as readonly { readonly txid: string; readonly word: string }[],
  error: '',
  board: null as HeldBoard | null,
  /** Clicks on chain that the app is reporting to the network right now. */
  untold: { word: '', n: 0 } as Waiting,
  landings: [] as readonly { readonly at: number; readonly n: number }[],
  life: readLife(readStored(KEYS.life), readStored(KEYS.next)),
  badges: [] as readonly string[],
  row: 0,
  presses: [] as readonly number[],
  best: 0,
  /** How many clicks a second are made automatically; 0 is off. */
  auto: 0,
  autoLeft: 0,
  isSending: false,
})

export type Clicking = ReturnType<typeof startClicking>
export type ClickState = Readonly<ReturnType<typeof firstState>>

export function startClicking(feel: Feel) {
  let state: ClickState = firstState()
  state = { ...state, badges: readBadges(readStored(KEYS.badges), state.life) }
  const listeners = newListeners()
  const set = (change: Partial<ClickState>) => {
    state = { ...state, ...change }
    listeners.tell()
  }

  let isOpen = true
  /** How often the user has pressed "Stop". */
  let stops = 0
  let payees: readonly Payee[] = []
  let streak = NO_STREAK
  let stopStreak = () => {}
  let stopAuto = () => {}
  let stopHold = () => {}
  let stopAsking = () => {}

  const word = () => clean(state.typed)

  async function refresh() {
    if (document.visibilityState === 'hidden') return
    const asked = word()
    const fresh = await askBoard(asked).catch(() => null)
    if (fresh && isOpen && isSameWord(asked, word())) take(fresh)
  }

  function take(fresh: ClickBoard) {
    const before = state.board?.mine
    const board = mergeBoard(state.board, fresh, now())
    set({ board })
    const mine = board.mine
    if (!mine || !isSameWord(mine.word, word()) || !isSameWord(before?.word, mine.word) || state.onChain === 0) return
    const mark = milestonesCrossed(before?.n ?? 0, mine.n).at(-1)
    if (mark) feel.milestone(mark, mine.word)
  }

  /** Announces a new level, and awards the badges that the latest clicks have earned. */
  function reward(before: Pick<ClickState, 'life'>) {
    const { level } = clickLevel(state.life)
    if (level > clickLevel(before.life).level) feel.level(level, state.life)
    const stats: ClickStats = { life: state.life, row: state.row, speed: pressRate(state.presses, now()) }
    const won = newBadges(state.badges, stats)
    if (won.length === 0) return
    set({ badges: [...state.badges, ...won.map(({ id }) => id)] })
    writeStored(KEYS.badges, JSON.stringify(state.badges))
    feel.badges(won)
  }

  function press() {
    const at = now()
    streak = nextStreak(streak, at)
    stopStreak()
    stopStreak = later(STREAK_GAP_MS + 40, () => {
      streak = NO_STREAK
      set({ row: 0 })
    })
    const presses = [...state.presses, at].slice(-90)
    const best = Math.max(state.best, pressRate(presses, at) + state.auto)
    set({ row: streak.n, presses, best })
    feel.press(streak.n, streakCall(streak.n))
    reward(state)
  }

  function add(n: number, kind: ClickKind = 'press') {
    const own = word()
    if (!own) return set({ error: 'Pick a word first.' })
    const last = state.queue.at(-1)
    const queue =
      last?.word === own
        ? [...state.queue.slice(0, -1), { word: own, n: last.n + n }]
        : [...state.queue, { word: own, n }]
    set({ queue })
    if (kind === 'press') press()
    else if (kind === 'many') feel.burst(n)
    else feel.auto()
    void sendAll()
  }

  /**
   * Reserves a serial number for each of `n` clicks, and returns the first one. The number of a failed click is not
   * used again.
   */
  function takeSerials(n: number): number {
    const start = countOf(readStored(KEYS.next)) || 1
    writeStored(KEYS.next, String(start + n))
    return start
  }

  async function sendAll() {
    if (state.isSending) return
    set({ isSending: true })
    let failures = 0
    for (let next = state.queue[0]; isOpen && next; next = state.queue[0]) {
      const batch = { word: next.word, n: Math.min(BATCH, next.n) }
      const rest = next.n > batch.n ? [{ word: next.word, n: next.n - batch.n }] : []
      set({ queue: [...rest, ...state.queue.slice(1)], flying: batch })
      const stopsBefore = stops
      const { unsent, error, isShort } = await sendBatch(batch)
      if (!isOpen) return tellWhoLeft(batch.n - unsent, unsent + inLine(state))
      set({ flying: { word: '', n: 0 } })
      if (unsent === 0) {
        failures = 0
        set({ error: '' })
        continue
      }
      // The user wants no more clicks, so don't try these again.
      if (stops !== stopsBefore) continue
      failures++
      if (isShort || failures > TRIES) {
        giveUp(unsent, isShort ? SHORT_TEXT : error || 'The clicks did not go.')
        break
      }
      const [first] = state.queue
      const isJoined = first?.word === batch.word
      set({
        queue: [{ word: batch.word, n: unsent + (isJoined ? first.n : 0) }, ...state.queue.slice(isJoined ? 1 : 0)],
        error: `The network was slow to take ${unitText(unsent, 'click')}; trying again…`,
      })
      await pause(600 * failures)
    }
    if (isOpen) set({ isSending: false })
  }

  function giveUp(unsent: number, error: string) {
    setAuto(0)
    set({ lost: state.lost + unsent, queue: [], error })
    feel.failure()
  }

  async function sendBatch(batch: Waiting): Promise<{ unsent: number; error: string; isShort: boolean }> {
    try {
      const run = await window.quenrix.wallet.clicks(batch.word, batch.n, takeSerials(batch.n), [...payees])
      const error = run.error ?? ''
      if (isOpen) land(batch, run)
      return { unsent: batch.n - run.txids.length, error: cleanErrorText(error), isShort: SHORT.test(error) }
    } catch (error) {
      return { unsent: batch.n, error: cleanErrorText(error), isShort: codeOf(error) === 'short-of-coins' }
    }
  }

  function land({ word: own }: Waiting, { txids, raws, fee, tipped }: ClickRun) {
    const n = txids.length
    const { life, untold } = state
    const recent = [...txids.map((txid) => ({ txid, word: own })).reverse(), ...state.recent].slice(0, 8)
    // Move these clicks from `flying` to `onChain` in one step. If both counted them for a moment, the total would jump
    // up and back.
    const flying = { word: own, n: state.flying.n - n }
    set({ recent, sats: state.sats + fee + tipped, onChain: state.onChain + n, flying })
    if (n === 0) return
    const landings = [...state.landings, { at: now(), n }].filter(({ at }) => now() - at < 10_000)
    set({ landings, life: life + n, untold: { word: own, n: n + (isSameWord(untold.word, own) ? untold.n : 0) } })
    writeStored(KEYS.life, String(state.life))
    reward({ life })
    void tellNetwork(own, raws, n)
  }

  async function tellNetwork(own: string, raws: readonly string[], n: number) {
    const fresh = raws.length > 0 ? await reportClicks(own, raws).catch(() => null) : null
    if (!isOpen) return
    if (fresh) {
      const { mine, ...others } = fresh
      take(isSameWord(own, word()) ? fresh : others)
      if (!mine) void refresh()
    }
    if (isSameWord(state.untold.word, own))
      set({ untold: { word: state.untold.word, n: Math.max(0, state.untold.n - n) } })
  }

  function setAuto(rate: number) {
    stopAuto()
    set({ auto: rate, autoLeft: rate > 0 && state.auto === 0 ? AUTO_MOST : state.autoLeft })
    if (rate === 0) return
    stopAuto = every(1000 / rate, () => {
      if (state.autoLeft === 0 || !word()) return setAuto(0)
      set({ autoLeft: state.autoLeft - 1, best: Math.max(state.best, pressRate(state.presses, now()) + rate) })
      add(1, 'auto')
    })
  }

  void askPayees().then((found) => {
    payees = found
  })
  void refresh()
  const stopBoard = every(BOARD_MS, refresh)

  return {
    state: () => state,
    subscribe: listeners.subscribe,
    setWord(typed: string) {
      const before = word()
      set({ typed: typed.slice(0, WORD_MOST) })
      writeStored(KEYS.word, state.typed)
      if (before === word()) return
      stopAsking()
      stopAsking = later(350, refresh)
    },
    add,
    /** Clicks once and, from a moment later, ten times a second until `release` is called. */
    hold() {
      add(1)
      stopHold()
      let stopRun = () => {}
      const stopWait = later(350, () => {
        stopRun = every(100, () => add(1))
      })
      stopHold = () => {
        stopWait()
        stopRun()
      }
    },
    release: () => stopHold(),
    setAuto,
    stop() {
      stops++
      setAuto(0)
      set({ queue: [] })
    },
    end() {
      isOpen = false
      for (const stop of [stopBoard, stopStreak, stopAuto, stopHold, stopAsking]) stop()
    },
  }
}

const SHORT = /not enough spendable|too small to cover|no spendable coins|not enough bsv|insufficient/i
const SHORT_TEXT = 'Not enough BSV to pay for these clicks. Add a little to your wallet and click again.'

/** Tells the user how many clicks still went out after the Clicker was closed, and how many did not. */
function tellWhoLeft(sent: number, unsent: number): void {
  const ended = [
    sent > 0 && `${unitText(sent, 'click')} went on the chain.`,
    unsent > 0 && `${unitText(unsent, 'click')} did not go out, because the Clicker was closed.`,
  ]
  announce('quenrix:told', { tone: 'good', text: ended.filter(Boolean).join(' ') })
}

/**
 * Returns the user's word, its entry on the board (`mine`), how many of its clicks the board does not count yet
 * (`onWay`), and all its clicks together (`steps`).
 */
export function wordOf(state: ClickState) {
  const word = clean(state.typed)
  const mine = isSameWord(state.board?.mine?.word, word) ? state.board?.mine : undefined
  const waiting = [...state.queue, state.flying, state.untold].filter((one) => word && isSameWord(one.word, word))
  const onWay = waiting.reduce((sum, { n }) => sum + n, 0)
  return { word, mine, onWay, steps: word ? countOf(mine?.n) + onWay : 0 }
}

export const inLine = ({ queue }: ClickState): number => queue.reduce((sum, { n }) => sum + n, 0)

/** How many clicks of this visit are in line, on their way or on chain. */
export const totalOf = (state: ClickState): number => state.onChain + state.flying.n + inLine(state)
