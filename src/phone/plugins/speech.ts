import { Failure } from '#common/errors.ts'

interface Line {
  text: string
  /** 1 is the voice's normal speed; likewise for `pitch` and `volume`. */
  rate: number
  pitch: number
  volume: number
}

export interface Speech {
  /**
   * Resolves when the line has been said or stopped. On Android, it never resolves for a line that was stopped. A new
   * line stops the earlier one.
   */
  say(line: Line): Promise<void>
  stop(): Promise<void>
}

const LANGUAGE = 'en-US'

export const nativeSpeech: Speech = {
  async say(line) {
    const { TextToSpeech, QueueStrategy } = await import('@capacitor-community/text-to-speech')
    const queueStrategy = QueueStrategy.Flush
    await TextToSpeech.speak({ ...line, lang: LANGUAGE, category: 'ambient', queueStrategy })
  },
  async stop() {
    const { TextToSpeech } = await import('@capacitor-community/text-to-speech')
    await TextToSpeech.stop()
  },
}

export const browserSpeech: Speech = {
  async say({ text, rate, pitch, volume }) {
    if (!('speechSynthesis' in globalThis)) throw new Failure('refused', 'This browser cannot speak.')
    const utterance = Object.assign(new SpeechSynthesisUtterance(text), { rate, pitch, volume, lang: LANGUAGE })
    speechSynthesis.cancel()
    await new Promise<void>((resolve, reject) => {
      utterance.onend = () => resolve()
      utterance.onerror = ({ error }) => {
        if (error === 'canceled' || error === 'interrupted') resolve()
        else reject(new Failure('refused', `This browser could not say that (${error}).`))
      }
      speechSynthesis.speak(utterance)
    })
  },
  async stop() {
    globalThis.speechSynthesis?.cancel()
  },
}
