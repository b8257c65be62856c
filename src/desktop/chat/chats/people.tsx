import { useState } from 'react'
import type { ChatPerson, ChatRoom } from '#common/types/chat.ts'
import { addMember, inviteLink, peopleOf } from '#people/chat/sealed/members.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Rows } from '#ui/lists/row.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './chats.module.css'
import { PersonFinder } from './person-finder.tsx'
import { ChatPersonRow } from './person-row.tsx'
import { RoomHead } from './room-head.tsx'
import { roomTitle, slugOfRoom } from './rooms.ts'
import { awaitGuests } from './use-room.ts'
import { addedText, isSamePerson } from './who.ts'

/** How often to read the list again: guests come in by a link while it is shown. */
const EVERY_MS = 15_000

interface PeopleProps {
  place: ChatRoom
  me: string
  onBack: () => void
}

/** Shows who is in one of the user's servers or groups, adds people, and makes links that let others in. */
export function People({ place, me, onBack }: PeopleProps) {
  const slug = slugOfRoom(place)
  const people = useRead(slug, peopleOf, {
    isEmpty: ({ holder, members }) => !holder && members.length === 0,
    every: EVERY_MS,
  })
  const [note, setNote] = useState('')
  const [link, setLink] = useState('')

  const taken = (person: ChatPerson): string | null => {
    const { holder, members = [] } = people.data ?? {}
    const isHolder = [person.addr, person.identity].includes(me) || (holder && isSamePerson(person, holder))
    if (isHolder) return 'holds it: in it already'
    return members.some((member) => isSamePerson(person, member)) ? 'already in it' : null
  }
  const add = useAction(async (person: ChatPerson) => {
    setNote('')
    const handed = await addMember(slug, person, place.room)
    setNote(addedText(person, handed, place.sealed !== false))
    people.again()
    return true
  })
  const invite = useAction(async () => {
    setLink(await inviteLink(slug))
    awaitGuests(place.room)
  })

  return (
    <>
      <RoomHead back={roomTitle(place)} onBack={onBack} title="People" />
      <Page label="People">
        <PersonFinder busy={add.busy} taken={taken} onAdd={async (person) => (await add.run(person)) ?? false} />
        {note && <Notice tone="good">{note}</Notice>}
        <ErrorLine text={add.error} />
        <ReadView read={people} shape="rows" loading="Reading who is in it…" empty="Nobody is in it yet.">
          {({ holder, members }) => (
            <Rows label="Who is in it">
              {holder && <ChatPersonRow person={holder} side="holder" />}
              {members
                .filter(({ addr }) => addr !== holder?.addr && addr !== holder?.identity)
                .map((person) => (
                  <ChatPersonRow
                    key={person.addr}
                    person={person}
                    side={person.signedIn === false && 'not signed in yet'}
                  />
                ))}
            </Rows>
          )}
        </ReadView>
        {link ? (
          <div className={styles.invite}>
            <Field label="Invite link" hideLabel mono readOnly value={link} onFocus={({ target }) => target.select()} />
            <CopyButton text={link} />
            <small>Good for a week. Whoever opens it in Quenrix is let in.</small>
          </div>
        ) : (
          <div className={styles.invite}>
            <Button icon={<Icon name="chain" size={18} />} busy={invite.busy} onClick={() => void invite.run()}>
              Invite link
            </Button>
            <small>A link to send: whoever opens it in Quenrix is let in.</small>
          </div>
        )}
        <ErrorLine text={invite.error} />
      </Page>
      <Foot>
        <small>To put someone out or name a moderator, open it in Varnok.</small>
      </Foot>
    </>
  )
}
