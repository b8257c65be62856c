/*
 * Runs the real player module against a fake media element, a stub document and fake timers. Each
 * test gets a fresh copy of the module, so the queue, the loaded address and the count of failures
 * don't carry over. The fake sends its events in microtasks: a test calls the player, awaits
 * `settled()` where it needs those events, and then compares the player's state with the element's
 * fields. What the player changes directly can be compared without waiting.
 */
import '../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { formatPlayTime } from './play-time.ts'
import type { PlayerItem } from './player-item.ts'

/**
 * Stands in for the browser's media element, as far as the player uses it. The addresses in `broken` cannot be played.
 */
class FakeMedia extends EventTarget {
  paused = true
  ended = false
  currentTime = 0
  duration = 100
  volume = 1
  broken = new Set<string>()
  #src = ''
  get src() {
    return this.#src
  }
  /**
   * Pauses and rewinds without a "pause" event, so the player does not take a change of song for a
   * pause by the device.
   */
  set src(address: string) {
    this.#src = address
    this.paused = true
    this.ended = false
    this.currentTime = 0
    this.tell(this.broken.has(address) ? 'error' : 'durationchange')
  }
  play() {
    if (this.paused) this.tell('play')
    this.paused = false
    // A broken address must not send "playing", because that event sets the player's count of
    // failures back to 0.
    if (!this.broken.has(this.#src)) this.tell('playing')
    return Promise.resolve()
  }
  pause() {
    if (!this.paused) this.tell('pause')
    this.paused = true
  }
  removeAttribute() {
    // Goes round the setter, which would send one more event for an item that was just unloaded.
    this.#src = ''
  }
  load() {}
  /** Sends the event as a browser does: only once the code that caused it is done. */
  tell(name: string) {
    queueMicrotask(() => this.dispatchEvent(new Event(name)))
  }
}

let media: FakeMedia
let player: typeof import('./player.ts')
/**
 * Lets the queued events arrive, but does not reach timers set for later, such as the 3-second
 * wait before a skip.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

beforeEach(async () => {
  vi.resetModules()
  vi.useFakeTimers()
  // The player reads the stored repeat, shuffle and volume while it is imported, so this must come
  // before the import.
  localStorage.clear()
  media = new FakeMedia()
  // Serves as both the body and the hidden `div`, since `append` is the one method called on them.
  const other = { append: () => {} }
  vi.stubGlobal('document', { createElement: (name: string) => (name === 'video' ? media : other), body: other })
  player = await import('./player.ts')
})

const item = (key: string, ...urls: string[]): PlayerItem => ({
  key,
  name: key.toUpperCase(),
  kind: 'audio',
  urls: urls.length > 0 ? urls : [`${key}.mp3`],
})
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((key) => item(key)) as [PlayerItem, PlayerItem, PlayerItem, PlayerItem]
const queued = () =>
  player
    .playerState()
    .queue.map(({ key }) => key)
    .join('')
const playing = () => player.playerCurrentItem()?.key
const finish = async () => {
  media.ended = true
  media.tell('ended')
  await settled()
}

test('the queue plays in order, and "repeat one" repeats a song that ends, but not when the user presses "next"', async () => {
  // `b` has no address, so it is dropped, and the queue starts at the next playable item: `c`, now
  // at place 1.
  player.playList([a, { ...b, urls: [] }, c], 1)
  await settled()
  expect([queued(), playing(), media.src]).toEqual(['ac', 'c', 'c.mp3'])
  await finish()
  expect(player.playerState()).toMatchObject({ playing: false, at: 1 })
  player.setRepeat('one')
  player.togglePlay()
  await finish()
  expect(playing()).toBe('c')
  // "Next" treats "one" like "all": place 2 in a queue of 2 wraps to (2 + 2) % 2 = 0, which is
  // `a`.
  player.playerNext()
  expect(playing()).toBe('a')
  player.setRepeat('off')
  // `c` is already queued, so only `b` is added. Then `d` also goes right behind `a`: "ac" → "abc"
  // → "adbc".
  player.queueNext([b, c])
  player.playItem(d, 30)
  expect([queued(), playing(), media.currentTime]).toEqual(['adbc', 'd', 30])
  player.playItem(c)
  expect([queued(), playing()]).toEqual(['adbc', 'c'])
  player.playerNext()
  expect(player.playerState().playing).toBe(false)
})

test('a second "pause" from the earphones does not start the song again', async () => {
  const keys = new Map<string, () => void>()
  const mediaSession = {
    setActionHandler: (name: string, press: () => void) => keys.set(name, press),
    setPositionState: () => {},
  }
  vi.stubGlobal('navigator', { mediaSession })
  vi.stubGlobal('MediaMetadata', class {})
  player.playList([a])
  await settled()
  const isPlayingAfter = (key: string) => {
    keys.get(key)?.()
    return player.playerState().playing
  }
  // The song already plays, so the first "play" changes nothing. If both keys simply toggled, this
  // would be false, true, false, true.
  expect(['play', 'pause', 'pause', 'play'].map(isPlayingAfter)).toEqual([true, false, false, true])
  vi.unstubAllGlobals()
})

test('"back" first returns to the start of a song, and only then to the song before it', async () => {
  player.playList([a, b], 1)
  await settled()
  media.currentTime = 4
  // The player compares its own `time`, which it takes from the element at this event. 4 is past
  // the limit of 3 seconds, so the first "back" only rewinds.
  media.tell('timeupdate')
  await settled()
  player.playerPrevious()
  expect([playing(), media.currentTime]).toEqual(['b', 0])
  player.playerPrevious()
  player.playerPrevious()
  expect(playing()).toBe('a')
  await settled()
  // Capped at the duration of 100, which the player learns from the event awaited above.
  player.seekTo(1_000)
  expect(player.playerState().time).toBe(100)
})

test('a song is tried at all its addresses and then skipped, and the player stops if all songs fail', async () => {
  media.broken = new Set(['x', 'y', 'a.mp3'])
  player.playList([item('n', 'x', 'n.mp3'), item('m', 'x', 'y'), a])
  await settled()
  expect(player.playerState()).toMatchObject({ at: 0, playing: true, error: null })
  expect(media.src).toBe('n.mp3')
  player.playerNext()
  await settled()
  expect(player.playerState()).toMatchObject({ at: 1, playing: false, error: '“M” could not be played.' })
  await vi.advanceTimersByTimeAsync(3_000)
  expect(player.playerState()).toMatchObject({ at: 2, error: '“A” could not be played.' })
  // `a` is the last item and repeat is off, so no further skip is planned, and it stays the
  // current one.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(playing()).toBe('a')
  media.broken.clear()
  // Giving up has unloaded `a`, so this press loads it again from its first address.
  player.togglePlay()
  await settled()
  expect(player.playerState()).toMatchObject({ playing: true, error: null })
})

test('shuffling does not change the song that plays, and the old order comes back, with songs added since', () => {
  player.playList([a, b, c], 1)
  player.setShuffle(true)
  expect([playing(), queued().length]).toEqual(['b', 3])
  // `d` goes right behind `b` in the shuffled order and in the remembered one, where "abc" becomes
  // "abdc".
  player.queueNext([d])
  player.setShuffle(false)
  expect([playing(), queued()]).toEqual(['b', 'abdc'])
})

test('after a stop, the queue is empty and no other song starts', async () => {
  media.broken = new Set(['a.mp3'])
  player.playList([a, b])
  await settled()
  player.stopAndClear()
  // Much longer than the 3 seconds after which `b` would start if the stop did not cancel the
  // planned skip.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(player.playerState()).toMatchObject({ queue: [], at: 0, playing: false, time: 0, error: null })
  expect(media.src).toBe('')
})

test.each([
  [82.9, '1:22'],
  [3_723, '1:02:03'],
  [-4, '0:00'],
  [Number.POSITIVE_INFINITY, '0:00'],
])('formatPlayTime(%d) is %s', (seconds, text) => expect(formatPlayTime(seconds)).toBe(text))
