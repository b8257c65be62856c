import { memo, useEffect, useState } from 'react'
import { timeOrDay } from '#common/texts/ages.ts'
import type { ChatRoom } from '#common/types/chat.ts'
import { answeredPeople, noteAnswered } from '#people/chat/answered.ts'
import { sealServer } from '#people/chat/sealed/handing.ts'
import { isKeyOfRoom } from '#people/chat/sealed/other-key.ts'
import { missingKeyText } from '#people/chat/sealed/send.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { draftFor, useArrived } from '#ui/controls/draft.ts'
import { Empty } from '#ui/empty.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { KeyWarning } from '#ui/people/key-warning.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { useChat } from '../chat.ts'
import { goesOn, type Line, wasSaid } from '../lines/line.ts'
import { Lines } from '../lines/lines.tsx'
import { Said } from '../lines/said.tsx'
import { MemeFinder } from '../memes/finder.tsx'
import { SayBox } from '../writing/say-box.tsx'
import styles from './chats.module.css'
import { People } from './people.tsx'
import { RoomFace } from './room-face.tsx'
import { RoomHead } from './room-head.tsx'
import { markOf, roomTitle, waitingText } from './rooms.ts'
import { useRoom } from './use-room.ts'

interface RoomProps {
  place: ChatRoom
  /** Tells the user how many people can't read a newly made group yet. Empty if there is nothing to tell. */
  note: string
  me: string
  onBack: () => void
  onFull: (room: string) => void
  onPicture: (src: string) => void
}

/** One conversation. This device decrypts its messages, and encrypts what the user writes. */
export function Room({ place, note: firstNote, me, onBack, onFull, onPicture }: RoomProps) {
  const { room, kind, slug, group, mine } = place
  const [view, setView] = useState<'room' | 'people' | 'memes'>('room')
  const [note, setNote] = useState(firstNote)
  const draft = draftFor(me, room)
  const [picking, setPicking] = useState(false)
  /** Whether the room has a key. The user may have sealed it after the list of rooms was read. */
  const [isSealed, setIsSealed] = useState(place.sealed !== false)
  const { lines, error, kept, canWrite, say, lookForKey, readAgain } = useRoom(place, me)
  useArrived(draft, lines, (body, after) => wasSaid(lines ?? [], body, after))
  const title = roomTitle(place)
  const answered = lines?.some(({ own }) => own) ?? false
  /** Whom the user may not know: the other person, or a group that somebody else made. */
  const strangers = group && !mine ? room : place.other
  useEffect(() => {
    // If this can't be stored, it is stored when the user next opens the conversation.
    if (answered && strangers) noteAnswered(strangers).catch(() => {})
  }, [answered, strangers])
  const wasAnswered = useRead(strangers, async (who) => (await answeredPeople()).has(who)).data
  const isStranger = wasAnswered === false && !answered && (lines?.length ?? 0) > 0
  const hasSite = useChat((chat) => chat.hasSite)
  const isOpen = kind === 'board' && canWrite === false && !isSealed

  const seal = useAction(async () => {
    setNote('')
    const { sealed, handed, waiting } = await sealServer(slug ?? '', me)
    if (await lookForKey()) setIsSealed(true)
    const held = `${handed} ${handed === 1 ? 'person holds' : 'people hold'} the key now.`
    setNote(sealed > 0 ? `Sealed. ${held} ${waitingText(waiting)}`.trim() : 'It is sealed already.')
  })

  if (view === 'memes') {
    return (
      <>
        <RoomHead back={title} onBack={() => setView('room')} title="Memes" />
        <MemeFinder
          me={me}
          to={title}
          onPick={(meme) => {
            draft.change({ meme })
            setView('room')
          }}
        />
      </>
    )
  }
  if (view === 'people')
    return <People place={{ ...place, sealed: isSealed && !isOpen }} me={me} onBack={() => setView('room')} />

  return (
    <>
      <RoomHead
        back="Chats"
        onBack={onBack}
        face={<RoomFace room={place} size={32} answered={answered} />}
        title={title}
        line={<Kind kind={isOpen ? 'open' : kind === 'dm' ? 'two' : group ? 'group' : 'server'} />}
      >
        {kind === 'board' && mine && (
          <IconButton
            label="People"
            title="People: who is in it, and adding someone"
            onClick={() => {
              setNote('')
              setPicking(false)
              setView('people')
            }}
          >
            <Icon name="people" />
          </IconButton>
        )}
        {hasSite && (
          <IconButton label="Open it in Varnok" onClick={() => onFull(room)}>
            <Icon name="out" />
          </IconButton>
        )}
      </RoomHead>
      <Lines label={`What was said, ${title}`}>
        {kept !== null && <Notice sign="off">There is no connection. This is from {timeOrDay(kept)}.</Notice>}
        {lines === null && !error && <Spinner label="Opening it…" />}
        {lines === null && error && (
          <Empty failed text={error} action={<Button onClick={readAgain}>Try again</Button>} />
        )}
        {lines?.length === 0 && <Empty text="Nothing said yet. Say the first thing." />}
        {lines?.map((line, at) => (
          <RoomLine
            key={line.id}
            line={line}
            follows={goesOn(line, lines[at - 1])}
            quiet={!answered}
            onPicture={onPicture}
          />
        ))}
      </Lines>
      <div className={styles.notes}>
        {isStranger && !group && (
          <Notice tone="warn" title="You have not chatted in private before.">
            Anybody can take any name and picture. This is {markOf(place)}: make sure that you know them before you send
            money.
          </Notice>
        )}
        {lines !== null && <ErrorLine text={error} />}
        <ErrorLine text={seal.error} />
        {note && <Notice tone="good">{note}</Notice>}
        {isOpen && mine && (
          <>
            <Notice tone="warn" sign="unlocked">
              Not sealed yet. Once you seal it, only people whom the network lists as its members can read what is said
              here, on chain too. What was said before stays as it is.
            </Notice>
            <Button kind="main" wide busy={seal.busy} onClick={() => void seal.run()}>
              {seal.busy ? 'Sealing…' : 'Seal it'}
            </Button>
          </>
        )}
        {isOpen && !mine && (
          <Notice sign="unlocked">
            {group ? 'This group is not sealed yet: its maker seals it.' : 'Not sealed yet: its holder seals it.'}{' '}
            Nothing is said from Chats in the clear. ↗ opens it in Varnok.
          </Notice>
        )}
        {kind === 'dm' && <KeyWarning room={room} otherPub={place.otherPub} name={title} />}
        {isStranger && group && (
          <Notice tone="warn" title="Do you know these people?">
            Anybody can make a group, and take any name and picture. Make sure before you send money.
          </Notice>
        )}
        {!isOpen && canWrite === false && <Notice sign="clock">{missingKeyText(place)}</Notice>}
      </div>
      {canWrite !== false && (
        <SayBox
          draft={draft}
          label={`Message ${title}`}
          help={sealText(place)}
          along="goes with what you say, sealed"
          onSend={say}
          onMemes={() => {
            setPicking(false)
            setView('memes')
          }}
          picking={picking}
          onPicking={setPicking}
        />
      )}
    </>
  )
}

/**
 * Returns what to tell the user about who can read the room. A group can be read by everybody whom the network lists as
 * a member, because the members' devices give all of them the key.
 */
function sealText({ kind, otherPub, room }: ChatRoom): string {
  if (kind !== 'dm') return 'Sealed, on chain too. Everyone the network lists as a member can read it.'
  return otherPub && isKeyOfRoom(otherPub, room)
    ? 'Sealed end to end: only the two of you can read it, on chain too.'
    : 'Sealed, on chain too. Whoever holds the key that the network names can read it.'
}

const KINDS = {
  two: ['lock', 'just you two'],
  open: ['unlocked', 'not sealed yet'],
  group: ['people', 'group · sealed'],
  server: ['lock', 'private server'],
} as const

const Kind = ({ kind }: { kind: keyof typeof KINDS }) => (
  <>
    <Icon name={KINDS[kind][0]} size={13} /> {KINDS[kind][1]}
  </>
)

interface RoomLineProps {
  line: Line
  follows: boolean
  quiet: boolean
  onPicture: (src: string) => void
}

const RoomLine = memo(({ line, follows, quiet, onPicture }: RoomLineProps) => (
  <div className={follows ? styles.next : styles.first}>
    <Said sealed quiet={quiet} line={line} follows={follows} onPicture={onPicture} />
  </div>
))
