// Plays one speaker's voice while its pieces come in.
import { fromBase64 } from '#common/bytes.ts'
import { later, now } from '#common/clock.ts'
import { openAudio } from '#ui/sounds/audio.ts'
import type { VoiceChunk } from './chunk.ts'
import type { VoicePlace } from './weigh.ts'

/** How long to keep the sound output for the next piece. `openAudio` adds a few seconds of its own. */
const AWAKE_SECONDS = 4
/** How long to wait before disconnecting a voice that has stopped. Disconnecting it at once would make a click. */
const FADE_MS = 500

export const canPlay = (mime: string): boolean => globalThis.MediaSource?.isTypeSupported(mime) ?? false

export class VoicePlayer {
  place: VoicePlace
  heardAt = now()
  private last: number
  private readonly element = new Audio()
  private readonly source = new MediaSource()
  private readonly gain: GainNode
  private readonly panner: StereoPannerNode
  private buffer: SourceBuffer | null = null
  private readonly queue: ReturnType<typeof fromBase64>[] = []
  private readonly failed: () => void

  /** `failed` is called if this voice can't be played any further. */
  constructor(audio: AudioContext, { seq, x, z }: VoiceChunk, mime: string, failed: () => void) {
    this.last = seq - 1
    this.place = { x, z }
    this.failed = failed
    this.gain = new GainNode(audio, { gain: 0 })
    this.panner = new StereoPannerNode(audio)
    audio.createMediaElementSource(this.element).connect(this.gain).connect(this.panner).connect(audio.destination)
    this.source.addEventListener('sourceopen', () => this.open(mime), { once: true })
    this.element.src = URL.createObjectURL(this.source)
    this.element.play().catch(() => {})
  }

  /** Plays a piece after the earlier ones. A piece that comes twice, or too late, is left out. */
  hear({ seq, x, z, chunk }: VoiceChunk): void {
    if (!chunk || seq <= this.last) return
    this.last = seq
    this.place = { x, z }
    this.heardAt = now()
    openAudio(AWAKE_SECONDS)
    try {
      this.queue.push(fromBase64(chunk))
    } catch {
      return
    }
    this.feed()
  }

  weigh({ gain, pan }: { gain: number; pan: number }): void {
    this.gain.gain.value = gain
    this.panner.pan.value = pan
  }

  stop(): void {
    this.element.pause()
    this.queue.length = 0
    later(FADE_MS, () => {
      URL.revokeObjectURL(this.element.src)
      this.element.removeAttribute('src')
      this.gain.disconnect()
      this.panner.disconnect()
    })
  }

  private open(mime: string): void {
    try {
      this.buffer = this.source.addSourceBuffer(mime)
      // Play the pieces one after the other, and ignore the times that are written in them.
      this.buffer.mode = 'sequence'
      this.buffer.addEventListener('updateend', () => this.feed())
      this.feed()
    } catch {
      this.failed()
    }
  }

  private feed(): void {
    if (!this.buffer || this.buffer.updating || this.source.readyState !== 'open') return
    const piece = this.queue.shift()
    if (!piece) return
    try {
      this.buffer.appendBuffer(piece)
    } catch {
      this.failed()
    }
  }
}
