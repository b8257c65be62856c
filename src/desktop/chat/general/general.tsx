/*
 * Puts the general room together: its lines, the field to write in, and the emoji picker for a
 * reaction. The lines are in the shared chat state, which `send` and `reactTo` change and
 * `GeneralLines` reads, while the open menu, the picker and the last error belong to `General`.
 * Clicks in a line come up through `calls`. Whether the user's name is hidden is stored as a draft
 * for each address, and decides both the texts around the field and how a message is sent.
 */
import { useDeferredValue, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { timeOrDay } from '#common/texts/ages.ts'
import { GENERAL, sendToRoom } from '#people/chat/rooms.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { draftFor, useArrived, useDraft, writingAt } from '#ui/controls/draft.ts'
import { Empty } from '#ui/empty.tsx'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useSteady } from '#ui/use-steady.ts'
import { addLines, changeChat, chatNow, useChat } from '../chat.ts'
import { goesOn, type Line, toLine, wasSaid } from '../lines/line.ts'
import { Lines } from '../lines/lines.tsx'
import { readGeneral } from '../listening/listening.ts'
import { SayBox } from '../writing/say-box.tsx'
import { GeneralLine, type LineCalls, type Menu } from './general-line.tsx'
import { reactTo } from './react.ts'

/**
 * Until the user presses the switch, they write with their name.
 */
const NAMED = { anonymous: false }

/**
 * The picker is imported on demand, so the room can open without waiting for its code.
 */
const EmojiPicker = lazyScreen(() => import('../emoji/picker.tsx'))

interface GeneralProps {
  onName: (address: string) => void
  onPicture: (src: string) => void
}

/** The general room, which is open to everybody. */
export function General({ onName, onPicture }: GeneralProps) {
  // If the wallet changes, this draws the room again, and both the text and the switch are then
  // looked up under the new address.
  const me = useChat((chat) => chat.me)
  /** Kept like the unsent text, for each identity, so that an anonymous text is not sent with a name later. */
  const naming = writingAt(`${me} general chat as`, NAMED)
  // The key starts with the address, so "1Me" can be anonymous while "1Other" still writes with a
  // name.
  const { anonymous } = useDraft(naming)
  // One value for the whole room, so opening the menu of one line closes that of another.
  const [menu, setMenu] = useState<Menu | null>(null)
  /** What the open emoji picker is for: the text in the field, or the line with this id. */
  const [picker, setPicker] = useState<'text' | number | null>(null)
  // Only failed reactions are shown here. If `send` fails, its promise rejects, and `SayBox` gets
  // the failure.
  const [error, setError] = useState<string | null>(null)

  // Every line gets this object. If it were a new one each time, `memo` could not skip a line, and
  // each change here would draw the whole list again.
  const calls: LineCalls = useSteady({
    // The counts under a message, the quick reactions and the picker all end here, so this closes
    // whichever of them was open. It also clears the error of an earlier try.
    onReact: (line: Line, emoji: string) => {
      setMenu(null)
      setPicker(null)
      setError(null)
      // By the time this fails, `reactTo` has already put the line back, so only the message is
      // left to show.
      reactTo(line, emoji).catch((failure) => setError(messageOf(failure)))
    },
    onMenu: setMenu,
    // The picker takes the place of the menu. A number in `picker` means a reaction to that line;
    // "text" means the field.
    onAnyEmoji: (id: number) => {
      setMenu(null)
      setPicker(id)
    },
    onName,
    onPicture,
  })

  const send = async (body: string, attempt: object) => {
    // Read before the wait, so that a change of wallet while the message is on its way does not
    // change whose line it becomes.
    const { me } = chatNow()
    // If this rejects, no line is added. Otherwise the line is marked `sent`, which keeps
    // `heardTo` and `settledTo` from counting it. An anonymous line has no `from` and is called
    // "Anonymous", but is still the user's own.
    const message = await sendToRoom(GENERAL, body, false, anonymous, attempt)
    // Mark the message as the user's own. If it was sent without a name, the network may not say who sent it.
    addLines([
      { ...toLine({ ...message, anon: anonymous, from: me || message.from }, body, me), own: true, sent: true },
    ])
  }

  // Looked up whenever the room is drawn, so that the picker gets the line with its present
  // reactions. If the line has left the list, this is undefined and no picker is shown.
  const reacted = typeof picker === 'number' ? chatNow().lines.find(({ id }) => id === picker) : undefined
  return (
    <>
      <GeneralLines menu={menu} calls={calls} />
      <Told tone="bad" text={error} onClear={() => setError(null)} />
      {reacted && (
        <AppErrorBoundary name="Emoji">
          <EmojiPicker
            label="React with"
            onPick={(emoji) => calls.onReact(reacted, emoji)}
            onClose={() => setPicker(null)}
          />
        </AppErrorBoundary>
      )}
      <SayBox
        draft={draftFor(me, GENERAL)}
        label={anonymous ? 'Message the general chat as Anonymous' : 'Message the general chat'}
        help={
          anonymous
            ? 'What is said here goes on chain for good. It shows no name, but your key signs it, so it can be traced back to you.'
            : 'What is said here goes on chain for good. A name opens a conversation in Varnok.'
        }
        along="goes with what you say"
        onSend={send}
        onMemes={() => changeChat({ tab: 'memes' })}
        picking={picker === 'text'}
        onPicking={(picking) => setPicker(picking ? 'text' : null)}
        tools={
          <IconButton
            label="Say it without your name"
            title={
              anonymous
                ? 'Anonymous: what you say shows no name. Press to say it as yourself.'
                : 'Say it without your name'
            }
            aria-pressed={anonymous}
            onClick={() => naming.change({ anonymous: !anonymous })}
          >
            <Icon name="shades" />
          </IconButton>
        }
      />
    </>
  )
}

/**
 * Apart from `General`, which follows only `me` in the chat state, so a new message draws the list
 * again but not the field.
 */
function GeneralLines({ menu, calls }: { menu: Menu | null; calls: LineCalls }) {
  // Keeps typing fast: new messages may appear a moment later. Many people may write at the same time.
  const lines = useDeferredValue(useChat((chat) => chat.lines))
  const me = useChat((chat) => chat.me)
  // null until the first reading has ended, then true, or false if it failed. The spinner, the
  // error and the empty text depend on it only while there are no lines.
  const isRead = useChat((chat) => chat.isRead)
  const kept = useChat((chat) => chat.kept)
  // Before the room has been read, null is passed instead of lines, because the list may be
  // incomplete. After that, a draft counts as said if a line with an id above `after` has the same
  // words and pictures.
  useArrived(draftFor(me, GENERAL), isRead ? lines : null, (body, after) => wasSaid(lines, body, after))
  return (
    <Lines label="What was said">
      {kept !== null && <Notice sign="off">There is no connection. This is from {timeOrDay(kept)}.</Notice>}
      {lines.length === 0 && isRead === null && <Spinner label="Reading what was said…" />}
      {lines.length === 0 && isRead === false && (
        <Empty
          failed
          text="The general chat could not be read just now."
          action={<Button onClick={() => void readGeneral()}>Try again</Button>}
        />
      )}
      {lines.length === 0 && isRead && <Empty text="Nobody has said anything yet. Be the first." />}
      {lines.map((line, at) => (
        <GeneralLine
          key={line.id}
          line={line}
          follows={goesOn(line, lines[at - 1])}
          me={me}
          menu={menu?.id === line.id ? menu.side : null}
          calls={calls}
        />
      ))}
    </Lines>
  )
}
