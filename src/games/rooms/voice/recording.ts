// Records the player's voice while they hold the button or the key for talking, and sends it in short pieces.
import { toBase64 } from '#common/bytes.ts'
import { VOICE_MIME_TYPES } from './chunk.ts'

const PIECE_MS = 250
const BITS_PER_SECOND = 24_000

const release = (microphone: MediaStream) => {
  for (const track of microphone.getTracks()) track.stop()
}

const askMicrophone = (): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  })

export class Recording {
  private readonly send: (message: object) => Promise<unknown>
  private readonly told: (on: boolean) => void
  private recorder: MediaRecorder | null = null
  /** Whether the player wants to talk now. It may take a moment longer until the microphone is open. */
  private wanted = false
  private seq = 0
  private sending: Promise<unknown> = Promise.resolve()

  /** `told` is called when the player's own voice begins, and when it ends. */
  constructor(send: (message: object) => Promise<unknown>, told: (on: boolean) => void) {
    this.send = send
    this.told = told
  }

  /** Returns why the recording could not start, as a sentence to show; null if nothing went wrong. */
  async start(): Promise<string | null> {
    this.wanted = true
    if (this.recorder) return null
    const mime = VOICE_MIME_TYPES.find((type) => globalThis.MediaRecorder?.isTypeSupported(type))
    if (!mime) return 'This machine cannot record a voice here.'
    const microphone = await askMicrophone().catch(() => null)
    if (!microphone) return 'The microphone was not allowed.'
    if (this.wanted && !this.recorder) this.record(microphone, mime)
    else release(microphone)
    return null
  }

  stop(): void {
    this.wanted = false
    this.recorder?.stop()
    this.ended()
  }

  private record(microphone: MediaStream, mime: string): void {
    const recorder = new MediaRecorder(microphone, { mimeType: mime, audioBitsPerSecond: BITS_PER_SECOND })
    let pieces = 0
    recorder.ondataavailable = ({ data }) => {
      if (data.size === 0) return
      const seq = this.seq++
      const first = pieces++ === 0
      this.queue(async () => {
        const chunk = toBase64(new Uint8Array(await data.arrayBuffer()))
        return { seq, first, last: false, chunk, mime }
      })
    }
    recorder.onstop = () => {
      release(microphone)
      if (pieces > 0) {
        const seq = this.seq++
        this.queue(async () => ({ seq, end: true }))
      }
      // The recorder also stops by itself, for example when the microphone is unplugged.
      if (this.recorder === recorder) this.ended()
    }
    recorder.start(PIECE_MS)
    this.recorder = recorder
    this.told(true)
  }

  private ended(): void {
    if (!this.recorder) return
    this.recorder = null
    this.told(false)
  }

  /** Sends one piece at a time, so that the others get them in order. If one can't be sent, goes on with the next. */
  private queue(message: () => Promise<object>): void {
    this.sending = this.sending.then(async () => this.send(await message())).catch(() => {})
  }
}
