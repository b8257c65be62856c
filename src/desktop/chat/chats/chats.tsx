import { useEffect, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { timeOrDay } from '#common/texts/ages.ts'
import type { ChatRoom } from '#common/types/chat.ts'
import { invitationAt, type JoinLink } from '#people/sites/join-link.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Empty } from '#ui/empty.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Count } from '#ui/lists/badge.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { Row } from '#ui/lists/row.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { markNoticesRead, useNotifications } from '#ui/notices/notices.ts'
import { ReadView } from '#ui/read-view.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { changeChat, useChat } from '../chat.ts'
import { Lines } from '../lines/lines.tsx'
import styles from './chats.module.css'
import { Invited } from './invited.tsx'
import { NewGroup } from './new-group.tsx'
import { Room } from './room.tsx'
import { RoomFace } from './room-face.tsx'
import { findRoom, lastText, readOwnRooms, roomTitle } from './rooms.ts'

/** How often to read the list again: the user may have been let into a group, or the network may be back. */
const READ_AGAIN_MS = 30_000

type View = { at: 'list'; from?: string } | { at: 'new' } | { at: 'room'; room: ChatRoom; note?: string }

interface ChatsProps {
  /** Opens the whole chat, which is a site on chain, at this room. */
  onFull: (room: string) => void
  onPicture: (src: string) => void
}

/** The user's own conversations. Whatever is sent from here is encrypted. */
export function Chats({ onFull, onPicture }: ChatsProps) {
  const me = useChat((chat) => chat.me)
  const wanted = useChat((chat) => chat.wanted)
  const [view, setView] = useState<View>({ at: 'list' })
  const [error, setError] = useState<string | null>(null)
  const [invited, setInvited] = useState<JoinLink | null>(null)

  const open = (room: ChatRoom, note = '') => setView({ at: 'room', room, note })

  // Marks the notices of new messages as read, because the list and the open room show these messages anyway. A notice
  // could cover the field where the user answers.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the view changes.
  useEffect(() => markNoticesRead('varnok'), [view])

  // Open the room that the user chose elsewhere, for instance by pressing a notice.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each wanted room is opened once.
  useEffect(() => {
    if (!wanted || !me) return
    let here = true
    const invitation = invitationAt(wanted)
    findRoom(invitation ? `b:${invitation.slug}` : wanted, me)
      .then((room) => {
        if (!here) return
        changeChat({ wanted: null })
        if (room) open(room)
        else if (invitation) setInvited(invitation)
      })
      .catch((failure) => {
        if (!here) return
        setError(messageOf(failure))
        changeChat({ wanted: null })
      })
    return () => {
      here = false
    }
  }, [wanted, me])

  if (view.at === 'new') return <NewGroup me={me} onBack={() => setView({ at: 'list' })} onMade={open} />
  if (view.at === 'room') {
    const { room, note } = view
    return (
      <Room
        key={room.room}
        place={room}
        note={note ?? ''}
        me={me}
        onBack={() => setView({ at: 'list', from: room.room })}
        onFull={onFull}
        onPicture={onPicture}
      />
    )
  }
  if (wanted && me)
    return (
      <Lines label="What was said">
        <Spinner label="Opening it…" />
      </Lines>
    )
  return (
    <>
      <RoomList from={view.from} error={error} onOpen={open} onNew={() => setView({ at: 'new' })} />
      {invited && (
        <Invited
          to={invited}
          onJoined={() => {
            setInvited(null)
            changeChat({ wanted: `b:${invited.slug}` })
          }}
          onClose={() => setInvited(null)}
        />
      )}
    </>
  )
}

interface RoomListProps {
  /** The room that the user has just left. */
  from: string | undefined
  error: string | null
  onOpen: (room: ChatRoom) => void
  onNew: () => void
}

function RoomList({ from, error, onOpen, onNew }: RoomListProps) {
  const { notes } = useNotifications()
  const read = useRead(
    'rooms',
    () =>
      readOwnRooms().catch((failure) => {
        throw new Error(`Your chats could not be read just now: ${messageOf(failure)}`)
      }),
    {
      // A list that was stored on this device may be out of date. If it is empty, don't say that there are no chats.
      isEmpty: ({ rooms, kept }) => rooms.length === 0 && kept === null,
      version: notes.find(({ app }) => app === 'varnok')?.id ?? '',
      every: READ_AGAIN_MS,
    },
  )
  return (
    <>
      <Page label="Your chats">
        <header className={styles.over}>
          <h2>Your chats</h2>
          <Pill onClick={onNew}>
            <Icon name="add" size={16} />
            New group
          </Pill>
        </header>
        <ErrorLine text={error} />
        <ReadView
          read={read}
          shape="rows"
          loading="Reading your chats…"
          empty={
            <Empty
              text="No chats yet. Make a group, or press a name to talk to someone."
              // Leads to the tab that lists the members.
              action={<Button onClick={() => changeChat({ tab: 'members' })}>Find someone</Button>}
            />
          }
        >
          {({ rooms, kept, answered }) => (
            <>
              {kept !== null && <Notice sign="off">There is no connection. This is from {timeOrDay(kept)}.</Notice>}
              <LongRows label="Chats" items={rooms} from={rooms.findIndex(({ room }) => room === from)}>
                {(room) => <RoomRow key={room.room} room={room} answered={answered.has(room.other)} onOpen={onOpen} />}
              </LongRows>
            </>
          )}
        </ReadView>
      </Page>
      <Foot>
        <small>Your groups, private servers and conversations. What you say here is sealed.</small>
      </Foot>
    </>
  )
}

interface RoomRowProps {
  room: ChatRoom
  answered: boolean
  onOpen: (room: ChatRoom) => void
}

function RoomRow({ room, answered, onOpen }: RoomRowProps) {
  const { kind, group, unread = 0, last } = room
  const { text, sealed } = lastText(room)
  return (
    <Row
      picture={<RoomFace room={room} size={48} answered={answered} />}
      title={
        <>
          {roomTitle(room)}
          {kind !== 'dm' && (
            <span className={styles.kind}>
              <Icon name={group ? 'people' : 'lock'} size={13} /> {group ? 'group' : 'server'}
            </span>
          )}
        </>
      }
      line={
        <span className={styles.last}>
          {sealed && <Icon name="lock" size={13} />} {text}
        </span>
      }
      side={
        last && (
          <span className={styles.side}>
            {timeOrDay(last.ts)}
            {unread > 0 && <Count of={unread} />}
          </span>
        )
      }
      unread={unread > 0}
      onPress={() => onOpen(room)}
    />
  )
}
