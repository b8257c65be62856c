// Sends a payment as sound, which needs no network, or hears one and hands it to the network.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { formatBsv } from '#common/texts/money.ts'
import { counted } from '#common/texts/numbers.ts'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { type Heard, handOn, keep, keptHeard, withHeard } from './heard.ts'
import { HeardList } from './heard-list.tsx'
import { buildFrame, readFrame } from './modem/frame.ts'
import { listenFor } from './modem/listen.ts'
import styles from './radio.module.css'
import { SendPart } from './send-part.tsx'
import { openSet, type RadioSet } from './set.ts'
import { readSummary } from './summary.ts'
import { Waterfall } from './waterfall.tsx'

/**
 * TX goes before RX: while a sound plays, the lamp shows TX even if the microphone is open.
 */
type Mode = 'STBY' | 'TX' | 'RX'

/** How long a busy device may take to open its speaker. */
const SPEAKER_MS = 4000

export default function Radio() {
  const set = useRef<RadioSet | null>(null)
  const [scope, setScope] = useState<AnalyserNode | null>(null)
  const [tab, setTab] = useState<'send' | 'listen'>('send')
  const [mode, setMode] = useState<Mode>('STBY')
  const [status, tell] = useState('Ready. 1200 baud, the tones of packet radio.')
  const [heard, listOf, setHeard] = useHeard()
  const [isQuick, setQuick] = useState(false)

  // The first use creates the set, and later ones get the same. Its analyser goes into state, so
  // that the waterfall is drawn again with it.
  const open = () => {
    set.current ??= openSet()
    setScope(set.current.scope)
    return set.current
  }
  // The ref is read when the screen closes, so a set that was opened long after the first drawing
  // is closed too.
  useEffect(() => () => set.current?.close(), [])

  // Handing on takes time, and other transactions can come in meanwhile. So each change starts
  // from the latest list and finds its entry by the raw transaction, not by its place.
  const pass = async (one: Heard) => {
    const change = (to: Partial<Heard>) =>
      setHeard(listOf().map((other) => (other.raw === one.raw ? { ...other, ...to } : other)))
    change({ state: 'sending' })
    const end = await handOn(one)
    change(end)
    if (end.state === 'sent') tell(`Handed on. On the network: ${end.said.slice(0, 16)}…`)
  }

  const onFrame = (frame: Uint8Array) => {
    const payload = readFrame(frame)
    if (!payload) return
    try {
      const list = withHeard(listOf(), payload)
      const [newest] = list
      // The same list again means that nothing was added. A payment is played three times, so
      // without this the later copies would be announced, and perhaps handed on, again.
      if (!newest || list === listOf()) return
      setHeard(list)
      const { total, outputs } = newest.tx
      tell(
        keep(newest)
          ? `Heard a transaction: ${formatBsv(total)} BSV in ${counted(outputs.length, 'output')}.`
          : 'Heard a transaction, and this device has no room left to keep it: hand it on before you close Quenrix.',
      )
      // This isn't awaited, so the next frame can be taken while this one is being handed on.
      if (isQuick) void pass(newest)
    } catch (error) {
      tell(messageOf(error))
    }
  }
  const onFrameNow = useRef(onFrame)
  // A listener keeps the function it was given when it started. Going through the ref gives it the
  // newest one; otherwise a change of `isQuick` would have no effect until listening starts again.
  onFrameNow.current = onFrame
  // The phone can also record sound outside the web page, and passes it on in blocks. Each block contains whole frames.
  useEffect(
    () =>
      listen('quenrix:radio-sound', ({ samples, rate }) => {
        // Each block gets a listener of its own, so no half-heard bits carry over from the block
        // before.
        if (samples && rate) listenFor(rate, (frame) => onFrameNow.current(frame))(Float32Array.from(samples))
      }),
    [],
  )

  const say = useAction(async (payload: Uint8Array) => {
    // This throws if the bytes are not exactly one transaction, before a set is opened or a sound
    // is made.
    const { bytes } = readSummary(payload)
    const own = open()
    const seconds = own.say(buildFrame(payload), () => {
      // The microphone may have been opened or closed during the sound, so the set is asked only
      // now.
      setMode(own.isListening() ? 'RX' : 'STBY')
      tell('Sent by radio. Whoever heard it can hand it on.')
    })
    setMode('TX')
    tell(`On the air: ${bytes} bytes, three times, ${Math.round(seconds)} seconds.`)
    // With no speaker the end of the sound may not be reported, and the lamp would stay at TX.
    later(SPEAKER_MS, () => {
      if (!own.isMute()) return
      setMode('STBY')
      tell('No sound comes out: this browser found no speaker.')
    })
  })
  const hush = () => {
    // A sound that is cut short doesn't call its end callback, so the mode is set here. If nothing
    // was playing, the mode stays as it is.
    if (set.current?.hush()) setMode(set.current.isListening() ? 'RX' : 'STBY')
  }
  const hear = useAction(async () => {
    await open().listen((frame) => onFrameNow.current(frame))
    // Opening the microphone can take a while, as the user may be asked first. If a sound has
    // started by then, TX stays, and the end of that sound changes it to RX.
    setMode((now) => (now === 'TX' ? now : 'RX'))
    tell('Listening for packets…')
  })
  const stop = () => {
    set.current?.stopListening()
    setMode((now) => (now === 'TX' ? now : 'STBY'))
    tell('Stopped listening.')
  }

  return (
    <>
      <AppTop title="Radio" />
      <Page column>
        <section className={styles.set}>
          <div className={styles.top}>
            <span className={styles.lamp} data-mode={mode}>
              {mode}
            </span>
            <small>AFSK 1200</small>
            <small>1200 / 2200 Hz</small>
          </div>
          <Waterfall scope={scope} />
          <p role="status">{status}</p>
        </section>
        <Tabs label="Radio" options={{ send: 'Send', listen: 'Listen' }} value={tab} onChange={setTab} />
        <ErrorLine text={tab === 'send' ? say.error : hear.error} />
        {tab === 'send' ? (
          <SendPart onSay={say.run} onHush={hush} tell={tell} />
        ) : (
          <HeardList
            heard={heard}
            isQuick={isQuick}
            setQuick={setQuick}
            // The radio also listens while it sends.
            isListening={mode !== 'STBY' && set.current?.isListening() === true}
            isBusy={hear.busy}
            onListen={hear.run}
            onStop={stop}
            onPass={pass}
          />
        )}
      </Page>
    </>
  )
}

/**
 * The transactions that were heard. Several can come in before the screen is drawn again, so there is also a function
 * that returns the latest list.
 */
function useHeard() {
  const [heard, show] = useState<readonly Heard[]>(keptHeard)
  const latest = useRef(heard)
  // The ref changes at once, the state only with the next drawing. If two frames come in one
  // block, the second is added to a list that already has the first; with the state alone, the
  // first would be lost.
  const set = (list: readonly Heard[]) => {
    latest.current = list
    show(list)
  }
  return [heard, () => latest.current, set] as const
}
