import { useState } from 'react'
import { now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { count, listOf, orNull, readAs, record, words } from '#common/shape.ts'
import { counted } from '#common/texts/numbers.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import { PersonName } from '#people/person-name.ts'
import { picUrl } from '#people/pictures/references.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { Search } from '#ui/controls/search.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Face } from '#ui/people/face.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { usePersonCalled } from '#ui/people/use-person.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './members.module.css'

const Member = record({
  owner_addr: words,
  number: count,
  name: orNull(PersonName),
  handle: orNull(PersonName),
  pfp: orNull(words),
})
type Member = NonNullable<ReturnType<typeof readMember>>
const readMember = (value: unknown) => readAs(Member, value)

const FRESH_MS = 300_000
const SHOWN_MAX = 300

let known: { members: readonly Member[]; at: number } | null = null

/** Reads who holds each user number, and keeps the answer for five minutes. */
async function readMembers(): Promise<readonly Member[]> {
  if (known && now() - known.at < FRESH_MS) return known.members
  try {
    const answer = await readerAnswer('/api/members')
    if (!answer.ok) throw refusalOf(answer, `the reader answered ${answer.status}`)
    known = { members: readAs(listOf(Member), answer.body.members) ?? [], at: now() }
    return known.members
  } catch (error) {
    throw new Error(`Members could not be read just now: ${messageOf(error)}`)
  }
}

function matching(members: readonly Member[], typed: string): readonly Member[] {
  const filter = typed
    .trim()
    .toLowerCase()
    .replace(/^[#$@]/, '')
  return members
    .filter(({ number, name, handle }) => `${number} ${name ?? ''} ${handle ?? ''}`.toLowerCase().includes(filter))
    .slice(0, SHOWN_MAX)
}

interface MembersProps {
  /** Opens a conversation with "#12" or an address. If that fails, the error shows here. */
  onName: (who: string) => Promise<void>
}

/** Shows who holds the user numbers. A press opens a conversation with that person. */
export function Members({ onName }: MembersProps) {
  const [filter, setFilter] = useState('')
  const [error, setError] = useState<string | null>(null)
  const read = useRead('members', readMembers)
  const open = (who: string) => {
    setError(null)
    onName(who).catch((failure) => setError(asSentence(messageOf(failure))))
  }
  return (
    <>
      <Page label="Members">
        <Search
          label="Find a member"
          placeholder="Find a name, $handle or #number"
          value={filter}
          onChange={setFilter}
        />
        <ReadView read={read} loading="Reading the members…" empty="Nobody yet.">
          {(members) => {
            const found = matching(members, filter)
            if (found.length === 0) return <WithoutNumber typed={filter.trim()} onOpen={open} />
            return (
              <ul className={styles.members}>
                {found.map((member) => (
                  <li key={member.number}>
                    <MemberButton member={member} onOpen={open} />
                  </li>
                ))}
              </ul>
            )
          }}
        </ReadView>
      </Page>
      <Told tone="bad" text={error} onClear={() => setError(null)} />
      <Foot>
        <small>
          {read.data && read.data.length > 0 && `${counted(read.data.length, 'number')} held. `}A name opens a
          conversation in Varnok.
        </small>
      </Foot>
    </>
  )
}

/** Shows somebody who has a handle but no number yet, because the user can talk to them, too. */
function WithoutNumber({ typed, onOpen }: { typed: string; onOpen: (who: string) => void }) {
  const person = usePersonCalled(typed)
  if (!person) return <p className={styles.none}>Nobody by that name or number.</p>
  const { name, pic, address, ring } = person
  return (
    <Rows label="Members">
      <Row
        picture={<Face pic={pic} name={name} who={address} ring={ring} size={48} />}
        title={name}
        line="no number yet"
        tip={`Message ${name} in Varnok`}
        onPress={() => onOpen(address)}
      />
    </Rows>
  )
}

function MemberButton({ member, onOpen }: { member: Member; onOpen: (who: string) => void }) {
  const { owner_addr: address, number, name, handle, pfp } = member
  const pic = picUrl(pfp)
  const called = handle || name || `${number}`
  return (
    <button type="button" title={`Message #${number} in Varnok`} onClick={() => onOpen(`#${number}`)}>
      {pic ? (
        <Face pic={pic} name={called} who={address} size={64} />
      ) : (
        <KnownFace address={address} name={called} size={64} />
      )}
      <b>#{number}</b>
      <small>{handle ? `$${handle}` : name}</small>
    </button>
  )
}

/** "no such person" → "No such person." */
const asSentence = (text: string): string => `${text.charAt(0).toUpperCase()}${withoutStop(text.slice(1))}.`
