// The radio's microphone and speaker, and the analyser that makes their sound visible. They are opened at the first
// use, and closed with the screen.
import { Failure, messageOf } from '#common/errors.ts'
import { listenFor } from './modem/listen.ts'
import { speak } from './modem/speak.ts'

export type RadioSet = ReturnType<typeof openSet>

const BLOCK = 4096
const COPIES = 3

export function openSet() {
  const context = new AudioContext()
  const scope = new AnalyserNode(context, { fftSize: 2048, smoothingTimeConstant: 0 })
  let sound: AudioBufferSourceNode | null = null
  let stopListening: (() => void) | null = null

  return {
    scope,
    isListening: () => stopListening !== null,
    /** Whether no speaker is open. Some browsers then play nothing, and never say that a sound has ended. */
    isMute: () => context.state === 'suspended',

    /**
     * Plays a frame three times, and returns how many seconds that takes. `onEnd` is not called if the sound is cut
     * short.
     */
    say(frame: Uint8Array, onEnd: () => void): number {
      void context.resume()
      const samples = speak(frame, context.sampleRate, COPIES)
      const buffer = new AudioBuffer({ length: samples.length, sampleRate: context.sampleRate })
      buffer.copyToChannel(samples, 0)
      sound?.stop()
      const own = new AudioBufferSourceNode(context, { buffer })
      own.connect(context.destination)
      own.connect(scope)
      own.addEventListener('ended', () => {
        if (sound !== own) return
        sound = null
        onEnd()
      })
      sound = own
      own.start()
      return buffer.duration
    },

    /** Stops the sound; returns whether there was one. */
    hush(): boolean {
      const wasPlaying = sound !== null
      sound?.stop()
      sound = null
      return wasPlaying
    },

    async listen(onFrame: (frame: Uint8Array) => void) {
      void context.resume()
      const stream = await openMicrophone()
      const giveBack = () => {
        for (const track of stream.getTracks()) track.stop()
      }
      // Return the microphone if the screen was closed while the phone was still asking for permission.
      if (context.state === 'closed') return giveBack()
      // If the radio was listening already, this closes the earlier microphone.
      stopListening?.()
      const source = new MediaStreamAudioSourceNode(context, { mediaStream: stream })
      // The newer kind of node needs a file of its own, which a phone's web view can't always load.
      const ear = context.createScriptProcessor(BLOCK, 1, 1)
      const push = listenFor(context.sampleRate, onFrame)
      ear.onaudioprocess = ({ inputBuffer }) => push(inputBuffer.getChannelData(0))
      // The node only runs if it is connected to the output, so connect it there without any volume.
      source
        .connect(ear)
        .connect(new GainNode(context, { gain: 0 }))
        .connect(context.destination)
      source.connect(scope)
      stopListening = () => {
        giveBack()
        source.disconnect()
        ear.disconnect()
        stopListening = null
      }
    },

    stopListening: () => stopListening?.(),

    close() {
      stopListening?.()
      sound?.stop()
      void context.close().catch(() => {})
    },
  }
}

/** Opens the microphone without any processing, because whatever makes a voice clearer spoils the tones. */
async function openMicrophone(): Promise<MediaStream> {
  const audio = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }
  try {
    return await navigator.mediaDevices.getUserMedia({ audio })
  } catch (error) {
    const said = `${(error as Error).name} ${messageOf(error)}`
    throw new Failure(
      'declined',
      /NotAllowed|denied/i.test(said)
        ? 'The microphone was not allowed. Allow it for Quenrix to listen.'
        : `The microphone did not open: ${messageOf(error)}`,
    )
  }
}
