// The chat of a world: how many other people are here, what they say, and the buttons to write or talk to them.
import { type KeyboardEvent as KeyPress, useEffect, useEffectEvent, useRef, useState } from 'react'
import { isTaken, keyName } from '../first-person/keys.ts'
import { WorldSign } from './frame/world-sign.tsx'
import { personLabel } from './people.ts'
import type { ShownLine } from './use-world-room.ts'
import styles from './world-chat-bar.module.css'

const LINES_SHOWN = 6
const LINE_LENGTH = 200

interface WorldChatBarProps {
  readonly lines: readonly ShownLine[]
  /** How many other people are here. */
  readonly people: number
  /** False for a visitor; null until the player has entered any room. */
  readonly signed: boolean | null
  /** Whether the player's own voice is on. */
  readonly talking: boolean
  readonly onSay: (text: string) => Promise<string | null>
  readonly onTalk: (on: boolean) => Promise<string | null>
  readonly note: string | null
  /** Whether the world has the keyboard now. */
  readonly keysOn?: () => boolean
  /** The names of the people who are talking. */
  readonly speaking?: readonly string[]
  /** `sayKey` (such as "t" or "enter") opens the input for a message. `talkKey` has to be held while talking. */
  readonly sayKey?: string
  readonly talkKey?: string
}

export function WorldChatBar(props: WorldChatBarProps) {
  const { lines, people, signed, talking, onSay, onTalk, note, keysOn, speaking = [] } = props
  const { sayKey = 't', talkKey = 'v' } = props
  const [typing, setTyping] = useState(false)
  const [text, setText] = useState('')
  const [ownNote, setOwnNote] = useState<string | null>(null)

  const talk = async (on: boolean) => {
    const refusal = await onTalk(on)
    // Letting go of the button always succeeds. That must not hide the reason why talking failed.
    if (on || refusal) setOwnNote(refusal)
  }
  const send = async () => {
    const line = text.trim()
    const refusal = line ? await onSay(line) : null
    setOwnNote(refusal)
    if (refusal) return
    setText('')
    setTyping(false)
  }

  const onKey = useEffectEvent((event: KeyboardEvent) => {
    const key = keyName(event)
    if (event.type === 'keyup') {
      if (key === talkKey) void talk(false)
      return
    }
    if (isTaken(event) || event.repeat) return
    if (keysOn && !keysOn()) return
    if (key === talkKey) void talk(true)
    if (key !== sayKey || typing) return
    event.preventDefault()
    setTyping(true)
  })
  const hush = useEffectEvent(() => void talk(false))
  useEffect(() => {
    const heard = (event: KeyboardEvent) => onKey(event)
    window.addEventListener('keydown', heard)
    window.addEventListener('keyup', heard)
    // This page doesn't notice when the key is let go in another window, and the microphone must not stay open.
    window.addEventListener('blur', hush)
    return () => {
      window.removeEventListener('blur', hush)
      window.removeEventListener('keydown', heard)
      window.removeEventListener('keyup', heard)
    }
  }, [])

  const shownNote = ownNote ?? note
  return (
    <section aria-label="People here" className={styles.bar}>
      {typing ? (
        <Typing text={text} onText={setText} onSend={send} onClose={() => setTyping(false)} />
      ) : (
        <div className={styles.row}>
          <span data-rare className={styles.here}>
            {hereText(people)}
            {signed === false && ' · a visitor: seen, not heard'}
          </span>
          <button type="button" title={`Say something (${shownKey(sayKey)})`} onClick={() => setTyping(true)}>
            <WorldSign name="say" />
            Say
          </button>
          <TalkButton talking={talking} talkKey={talkKey} onTalk={talk} />
        </div>
      )}
      {speaking.length > 0 && (
        <p role="status">
          <WorldSign name="heard" />
          {speakingText(speaking)}
        </p>
      )}
      {shownNote && (
        <button type="button" className={styles.note} onClick={() => setOwnNote(null)}>
          {shownNote}
        </button>
      )}
      {lines.length > 0 && (
        <ol aria-live="polite" className={styles.lines}>
          {lines.slice(-LINES_SHOWN).map((line) => (
            <li key={line.key} data-mine={line.mine || undefined}>
              <b>{line.mine ? 'You' : personLabel(line)}</b> {line.text}
            </li>
          ))}
        </ol>
      )}
    </section>
  )
}

/** "enter" → "Enter" */
const shownKey = (key: string): string => key.charAt(0).toUpperCase() + key.slice(1)

function hereText(others: number): string {
  if (others === 0) return 'Nobody else here'
  return others === 1 ? 'One other person here' : `${others} people here`
}

/** "Ann, Bob, Cleo and 2 more are talking" */
function speakingText(labels: readonly string[]): string {
  if (labels.length === 1) return `${labels[0]} is talking`
  const more = labels.length > 3 ? ` and ${labels.length - 3} more` : ''
  return `${labels.slice(0, 3).join(', ')}${more} are talking`
}

interface TypingProps {
  readonly text: string
  readonly onText: (text: string) => void
  readonly onSend: () => void
  readonly onClose: () => void
}

function Typing({ text, onText, onSend, onClose }: TypingProps) {
  const box = useRef<HTMLInputElement>(null)
  useEffect(() => box.current?.focus(), [])
  const onKeyDown = (event: KeyPress) => {
    // Otherwise, Escape could also close something else on the page, such as the desktop's chat.
    event.stopPropagation()
    if (event.key === 'Enter') onSend()
    if (event.key === 'Escape') onClose()
  }
  return (
    <div className={styles.row}>
      <input
        ref={box}
        aria-label="Say something to the people near you"
        placeholder="Say something to the people near you"
        maxLength={LINE_LENGTH}
        enterKeyHint="send"
        value={text}
        onChange={({ target }) => onText(target.value)}
        onKeyDown={onKeyDown}
      />
      <button type="button" onClick={onSend}>
        Say
      </button>
    </div>
  )
}

interface TalkButtonProps {
  readonly talking: boolean
  readonly talkKey: string
  readonly onTalk: (on: boolean) => void
}

const TalkButton = ({ talking, talkKey, onTalk }: TalkButtonProps) => (
  <button
    type="button"
    aria-pressed={talking}
    title={`Hold to talk (hold ${shownKey(talkKey)})`}
    onPointerDown={(event) => {
      event.currentTarget.setPointerCapture(event.pointerId)
      onTalk(true)
    }}
    onPointerUp={() => onTalk(false)}
    onPointerCancel={() => onTalk(false)}
    onContextMenu={(event) => event.preventDefault()}
  >
    <WorldSign name="talk" />
    <span>{talking ? 'Talking…' : 'Hold to talk'}</span>
  </button>
)
