// The one player of the page. It keeps playing, whichever window is open. Screens follow it with `usePlayer`.
import { later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { pick } from '#common/json.ts'
import { newListeners } from '#common/listeners.ts'
import { randomBytes } from '#common/random.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { openMedia } from './media.ts'
import { tellMediaKeys } from './media-keys.ts'
import type { PlayerItem } from './player-item.ts'
import {
  EMPTY_QUEUE,
  placeBeside,
  type Queue,
  queuedNext,
  queueOf,
  type Repeat,
  shuffled,
  straightened,
} from './queue.ts'

export interface PlayerState extends Queue {
  playing: boolean
  /** Whether the player is loading the file, or waiting for more of it. */
  waiting: boolean
  /** Seconds. */
  time: number
  /** Seconds; 0 while the length is unknown. */
  duration: number
  error: string | null
  repeat: Repeat
  shuffle: boolean
  /** 0 to 1. */
  volume: number
}

const WAYS_KEY = 'quenrix.player.ways'
/**
 * Within this many seconds of an item's start, "back" leads to the previous item. Later, it leads to the start of the
 * same item.
 */
const RESTART_AFTER_SECONDS = 3
/** How long to show why an item was not played, before the next one starts. */
const SKIP_MS = 3_000

const SILENT = { playing: false, waiting: false, time: 0, duration: 0, error: null } as const

let state: PlayerState = { ...EMPTY_QUEUE, ...SILENT, ...storedWays() }
const listeners = newListeners()
/** Which address of the current item is loaded, counted from 0; null if none is. */
let loaded: number | null = null
/** How many items have failed one after the other. Once all have, the player stops trying. */
let failedInARow = 0
let cancelSkip = () => {}

function storedWays(): Pick<PlayerState, 'repeat' | 'shuffle' | 'volume'> {
  const stored = readStoredJson(WAYS_KEY)
  const repeat = pick(stored, 'repeat')
  const volume = pick(stored, 'volume')
  return {
    repeat: repeat === 'all' || repeat === 'one' ? repeat : 'off',
    shuffle: pick(stored, 'shuffle') === true,
    volume: typeof volume === 'number' && volume >= 0 && volume <= 1 ? volume : 1,
  }
}

export const playerState = (): PlayerState => state

/** Calls the listener at every change until the returned function is called. */
export const followPlayer = listeners.subscribe

function change(news: Partial<PlayerState>): void {
  state = { ...state, ...news }
  listeners.tell()
  const play = () => {
    if (!state.playing) togglePlay()
  }
  tellMediaKeys(state, { play, pause: pausePlayer, next: playerNext, previous: playerPrevious, seek: seekTo })
}

export const playerCurrentItem = (): PlayerItem | undefined => state.queue[state.at]

const media = () => openMedia(listenTo)

function listenTo(element: HTMLVideoElement): void {
  const on = (name: keyof HTMLMediaElementEventMap, heard: () => void) =>
    // Ignore late events of an item that was unloaded.
    element.addEventListener(name, () => loaded !== null && heard())
  const keepTime = () => change({ time: element.currentTime })
  const keepLength = () => change({ duration: Number.isFinite(element.duration) ? element.duration : 0 })

  element.volume = state.volume
  on('timeupdate', keepTime)
  on('seeked', keepTime)
  on('durationchange', keepLength)
  on('waiting', () => change({ waiting: true }))
  on('canplay', () => change({ waiting: false }))
  on('play', () => announce('quenrix:player-play'))
  on('playing', () => {
    failedInARow = 0
    change({ playing: true, waiting: false })
  })
  // The device itself may pause the element: for a phone call, or when the earphones are pulled out.
  on('pause', () => !element.ended && change({ playing: false, waiting: false }))
  on('ended', goOn)
  on('error', () => tryNextAddress())
}

/** Plays the current item from the address with this index. If there is no such address, gives up. */
function load(address: number, start = 0): void {
  const url = playerCurrentItem()?.urls[address]
  if (url === undefined) {
    giveUp()
    return
  }
  cancelSkip()
  loaded = address
  const element = media()
  element.src = url
  // Sets where the file will start to play, even though it has not loaded yet.
  if (start > 0) element.currentTime = start
  change({ ...SILENT, playing: true, waiting: true, time: start })
  begin(element)
}

function begin(element: HTMLVideoElement): void {
  element.play().catch((error) => {
    // The browser doesn't let the page play before the user presses something. Ignore all other errors: a broken file
    // also sends an error event, and a file that was replaced doesn't matter.
    if (pick(error, 'name') === 'NotAllowedError') change({ playing: false, waiting: false })
  })
}

function unload(): void {
  if (loaded === null) return
  loaded = null
  const element = media()
  element.pause()
  element.removeAttribute('src')
  element.load()
}

function tryNextAddress(): void {
  if (loaded !== null) load(loaded + 1, state.time)
}

/**
 * Tells the user that the current item can't be played, because none of its addresses works. A moment later, plays the
 * next item, unless there is none or all of them have failed.
 */
function giveUp(): void {
  const item = playerCurrentItem()
  unload()
  failedInARow += 1
  change({ ...SILENT, error: item ? `“${item.name}” could not be played.` : null })
  const next = placeBeside(state, 1, state.repeat === 'one' ? 'all' : state.repeat)
  if (next !== null && failedInARow < state.queue.length) cancelSkip = later(SKIP_MS, () => playAt(next))
}

function goOn(): void {
  const next = state.repeat === 'one' ? state.at : placeBeside(state, 1, state.repeat)
  if (next === null) change({ playing: false, waiting: false })
  else playAt(next)
}

/** Plays the item at this place of the queue. */
export function playAt(at: number, start = 0): void {
  if (!state.queue[at]) return
  change({ at })
  load(0, start)
}

/** Plays the item. If it is not in the queue yet, it is added right after the current one. */
export function playItem(item: PlayerItem, start = 0): void {
  const queue = queuedNext(state, [item])
  const at = queue.queue.findIndex(({ key }) => key === item.key)
  failedInARow = 0
  change(queue)
  playAt(at, start)
}

/** Plays only these items, beginning with the one at `index`. */
export function playList(items: readonly PlayerItem[], index = 0): void {
  const queue = queueOf(items, index)
  if (queue.queue.length === 0) return
  failedInARow = 0
  change(state.shuffle ? shuffled(queue, chance) : queue)
  playAt(state.at)
}

/**
 * Adds the items right after the current one, except those that are already queued. If the queue was empty, they start
 * to play.
 */
export function queueNext(items: readonly PlayerItem[]): void {
  const wasEmpty = state.queue.length === 0
  change(queuedNext(state, items))
  if (wasEmpty) playAt(0)
}

/** Plays or pauses the current item. */
export function togglePlay(): void {
  if (state.playing) pausePlayer()
  else if (loaded !== null) {
    change({ playing: true, error: null })
    begin(media())
  } else if (playerCurrentItem()) {
    failedInARow = 0
    load(0)
  }
}

export function pausePlayer(): void {
  cancelSkip()
  if (loaded !== null) media().pause()
  if (state.playing) change({ playing: false, waiting: false })
}

/** Goes to the next item, or pauses if there is none. */
export function playerNext(): void {
  const next = placeBeside(state, 1, state.repeat === 'one' ? 'all' : state.repeat)
  if (next === null) pausePlayer()
  else playAt(next)
}

/** Goes back to the start of the item, or to the previous one if this one has hardly begun. */
export function playerPrevious(): void {
  const before =
    state.time > RESTART_AFTER_SECONDS ? null : placeBeside(state, -1, state.repeat === 'all' ? 'all' : 'off')
  if (before === null) seekTo(0)
  else playAt(before)
}

export function seekTo(seconds: number): void {
  if (loaded === null) return
  const time = Math.max(0, Math.min(seconds, state.duration))
  media().currentTime = time
  change({ time })
}

/** Stops playing, and empties the queue. */
export function stopAndClear(): void {
  cancelSkip()
  unload()
  change({ ...EMPTY_QUEUE, ...SILENT })
}

export function setShuffle(shuffle: boolean): void {
  keepWays({ shuffle })
  change(shuffle ? shuffled(state, chance) : straightened(state))
}

export const setRepeat = (repeat: Repeat): void => keepWays({ repeat })

export function setVolume(volume: number): void {
  keepWays({ volume })
  media().volume = volume
}

function keepWays(ways: Partial<Pick<PlayerState, 'repeat' | 'shuffle' | 'volume'>>): void {
  change(ways)
  const { repeat, shuffle, volume } = state
  writeStoredJson(WAYS_KEY, { repeat, shuffle, volume })
}

const chance = (): number => (randomBytes(1)[0] ?? 0) / 256
