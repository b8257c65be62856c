import { useState } from 'react'
import type { ChatPerson, ChatRoom } from '#common/types/chat.ts'
import { sealServer } from '#people/chat/sealed/handing.ts'
import { makeGroup, personLine } from '#people/chat/sealed/members.ts'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { useAction } from '#ui/use-action.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import styles from './chats.module.css'
import { PersonFinder } from './person-finder.tsx'
import { RoomHead } from './room-head.tsx'
import { waitingText } from './rooms.ts'

const PEOPLE_MAX = 50

const EMPTY: { name: string; picked: readonly ChatPerson[] } = { name: '', picked: [] }

interface NewGroupProps {
  me: string
  onBack: () => void
  /**
   * `note` tells the user how many people don't have the group's key yet. Empty if all of them have it, or if the group
   * itself has no key yet.
   */
  onMade: (room: ChatRoom, note: string) => void
}

/**
 * The form for a new group. As soon as the group is made, the wallet tries to give it a key that encrypts its messages.
 */
export function NewGroup({ me, onBack, onMade }: NewGroupProps) {
  const form = writingAt(`${me} new group`, EMPTY)
  const begun = useDraft(form)
  const { name, picked } = begun
  const isShown = useIsShown()
  const [isTyping, setTyping] = useState(false)

  const make = useAction(async () => {
    const addresses = picked.map(({ addr }) => addr)
    const made = await makeGroup(name, addresses, form)
    form.done(begun)
    // If this fails, the group has no key yet. Its maker can add one later, from the group's room.
    const sealing = await sealServer(made.slug, me).catch(() => null)
    const room: ChatRoom = { ...made, kind: 'board', private: true, group: true, mine: true, unread: 0 }
    // If the user has gone elsewhere in the meantime, they find the group among their chats.
    if (!isShown()) return
    onMade({ ...room, sealed: (sealing?.sealed ?? 0) > 0 }, waitingText(sealing?.waiting ?? 0))
  })

  const taken = ({ addr, identity }: ChatPerson): string | null => {
    if ([addr, identity].includes(me)) return 'that is you: you are in it already'
    if (picked.some((person) => person.addr === addr)) return 'picked already'
    return picked.length >= PEOPLE_MAX ? 'fifty is the most for now: add more later' : null
  }

  return (
    <>
      <RoomHead back="Chats" onBack={onBack} title="New group" />
      <Page label="New group">
        <Field
          label="Name"
          placeholder="Cook club"
          maxLength={40}
          value={name}
          onChange={(name) => form.change({ name })}
        />
        <section>
          <h3 className={styles.label}>People</h3>
          <PersonFinder
            busy={make.busy}
            taken={taken}
            onTyped={(text) => setTyping(text.trim() !== '')}
            onAdd={async (person) => {
              form.change({ picked: [...picked, person] })
              return true
            }}
          />
          {picked.length > 0 && (
            <ul className={styles.picked}>
              {picked.map((person) => (
                <li key={person.addr}>
                  <Pill
                    title="Take out"
                    aria-label={`Take ${personLine(person)} out`}
                    onClick={() => form.change({ picked: picked.filter(({ addr }) => addr !== person.addr) })}
                  >
                    <KnownFace address={person.addr} name={person.name ?? '?'} size={24} />
                    {personLine(person)}
                    <Icon name="close" size={14} />
                  </Pill>
                </li>
              ))}
            </ul>
          )}
        </section>
        <ErrorLine text={make.error} />
      </Page>
      <Foot
        help={
          isTyping
            ? 'Press Add to put this person in the group, or clear the field.'
            : 'Free, and sealed, on chain too: everyone the network lists as a member can read it. You can add more people after.'
        }
      >
        <Button kind="main" wide disabled={!name.trim() || isTyping} busy={make.busy} onClick={() => void make.run()}>
          {make.busy ? 'Making it…' : 'Make the group'}
        </Button>
      </Foot>
    </>
  )
}
