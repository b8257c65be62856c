// A sealed thread with the person who placed an ad: the messages below the ad, and the field to write in at the bottom.
import { type ReactNode, useEffect, useRef } from 'react'
import type { ChatMessage, DirectRoom } from '#common/types/chat.ts'
import { dmRoom, readPage } from '#people/chat/rooms.ts'
import { isKeyOfRoom } from '#people/chat/sealed/other-key.ts'
import { missingKeyText, sendSealed } from '#people/chat/sealed/send.ts'
import { wordsOf } from '#people/chat/sealed/words.ts'
import { Composer } from '#ui/controls/composer.tsx'
import { draftFor, sendDraft, useArrived, useDraft } from '#ui/controls/draft.ts'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { KeyWarning } from '#ui/people/key-warning.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { Speech } from '#ui/people/speech.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './classifieds.module.css'

const EVERY_MS = 3000
const KEPT = 300

interface ThreadProps {
  /** The address of the other person. */
  who: string
  me: string
  /** What to call the other person if their ad is anonymous (`hidden`), or if the chat has no name for them. */
  name: string
  hidden: boolean
  /** When the ad was placed, in Unix seconds. If the ad is anonymous, older messages with that person are not shown. */
  since: number
  placeholder: string
  /** The ad itself. */
  children: ReactNode
}

export function Thread(props: ThreadProps) {
  const room = useRead(props.who, dmRoom)
  if (room.data) return <Open key={room.data.room} room={room.data} {...props} />
  return (
    <Page>
      {props.children}
      <ReadView read={room} loading="Opening the thread…" empty="There is no such person.">
        {() => null}
      </ReadView>
    </Page>
  )
}

interface Line {
  message: ChatMessage
  text: string | null
}

function Open({ room, me, name, hidden, since, placeholder, children }: ThreadProps & { room: DirectRoom }) {
  const lines = useRef<Line[]>([])
  /**
   * The id of the newest message that was read from the network. Don't set this to a message that was just sent, or the
   * app would skip what the other person wrote shortly before.
   */
  const readTo = useRef(0)
  // Use a draft of its own. The chat's draft for the same room may hold a picture, which would be sent along unseen.
  const draft = draftFor(me, `classifieds ${room.room}`)
  const { text: typed, sending, error } = useDraft(draft)
  const end = useRef<HTMLDivElement>(null)

  /** Decrypts the messages that are new, and adds them to the known ones. */
  const add = async (messages: readonly ChatMessage[]) => {
    const known = new Set(lines.current.map(({ message }) => message.id))
    const fresh = await Promise.all(
      messages
        .filter(({ id, ts }) => !known.has(id) && !(hidden && ts && ts < since))
        .map(async (message) => ({ message, text: await wordsOf(message, room.otherPub) })),
    )
    if (fresh.length > 0) {
      // A message that was just sent may also have been read from the network: keep only one of the two.
      const byId = new Map([...lines.current, ...fresh].map((line) => [line.message.id, line]))
      lines.current = [...byId.values()].sort((a, b) => a.message.id - b.message.id).slice(-KEPT)
    }
    return lines.current
  }
  const log = useRead(
    room.room,
    async (asked) => {
      const after = readTo.current
      const { messages } = await readPage(asked, after ? { after } : undefined)
      readTo.current = Math.max(readTo.current, ...messages.map(({ id }) => id))
      return add(messages)
    },
    { every: EVERY_MS },
  )
  const send = async () => {
    const isSent = await sendDraft(draft, async (body, attempt) => {
      await add([await sendSealed(room, body, { attempt })])
    })
    if (isSent) log.again()
  }
  useArrived(
    draft,
    log.data?.map(({ message }) => message),
    (body, after) =>
      lines.current.some(
        ({ message: { id, from }, text }) => id > after && from === me && text === body.replace(/\s+/g, ' '),
      ),
  )
  const count = log.data?.length
  const seen = useRef(count)
  useEffect(() => {
    const isNew = seen.current !== undefined && count !== seen.current
    seen.current = count
    // Scroll only to messages that arrive later. People who open an ad want to read the ad first.
    if (!isNew) return
    // Don't return this: in newer browsers it is a promise, which React would take for a clean-up function.
    void end.current?.scrollIntoView({ block: 'nearest' })
  }, [count])

  const other = hidden ? name : room.otherName || name
  return (
    <>
      <Page>
        {children}
        <section className={styles.thread} aria-label={`Your thread with ${other}`}>
          <header>
            <KnownFace address={hidden ? null : room.other} name={other} size={36} quiet />
            <p>
              <b>{other}</b>
              <small>
                {room.otherPub && !isKeyOfRoom(room.otherPub, room.room)
                  ? 'encrypted'
                  : 'encrypted: only the two of you can read it'}
              </small>
            </p>
          </header>
          <ReadView read={log} loading="Opening…" empty="No messages yet. Say hello.">
            {(list) =>
              list.map(({ message, text }) => {
                const own = message.from === me
                const at = message.ts
                  ? new Date(message.ts * 1000).toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' })
                  : ''
                return (
                  <Speech key={message.id} sealed own={own} at={`${own ? 'you' : other}${at && ` · ${at}`}`}>
                    {text ?? '🔒 This message could not be opened here'}
                  </Speech>
                )
              })
            }
          </ReadView>
          <div ref={end} />
        </section>
      </Page>
      <Foot>
        <KeyWarning room={room.room} otherPub={room.otherPub} name={other} />
        <ErrorLine text={error} />
        {room.otherPub ? (
          <Composer
            label={placeholder}
            maxLength={1200}
            value={typed}
            onChange={(text) => draft.change({ text, attempt: null })}
            busy={sending !== null}
            onSend={() => void send()}
          />
        ) : (
          <ErrorLine text={missingKeyText(room)} />
        )}
      </Foot>
    </>
  )
}
