/*
 * Lists a clan's members and, separately, the players who ask to join, with buttons that write
 * clan records through the shared work object. Which buttons appear depends on two roles: the
 * player's own and that of the person in the row. While work is busy, the plain buttons are
 * disabled. Nothing here changes the lists directly; they show whatever clan the caller passes in.
 */
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { countNoun } from '../../words.ts'
import styles from './clan.module.css'
import { CLAN_ROLE_WORDS, type ClanMember, type ClanRole, type ClanView, clanPersonLabel, mayRemove } from './clan.ts'
import { RoleSign } from './role-sign.tsx'
import { TwoStep } from './two-step.tsx'
import type { ClanWork } from './use-clan-work.ts'

interface ClanPeopleProps {
  me: string
  /**
   * Compared with each person's address to mark the player's own row, which gets no buttons.
   */
  clan: ClanView
  /** The player's own role. */
  role: ClanRole
  work: ClanWork
}

/**
 * Plain members get no buttons on any row; leaders and officers get them on every row but their
 * own.
 */
export const ClanPeople = ({ me, clan, role, work }: ClanPeopleProps) => (
  <Rows label="The clan's people">
    {clan.people.map((person) => {
      const name = clanPersonLabel(person)
      const isMe = person.addr === me
      return (
        <Row
          key={person.addr}
          picture={<KnownFace address={person.addr} name={name} size={48} />}
          title={isMe ? `${name} (you)` : name}
          line={
            <>
              <RoleSign role={person.role} />
              {CLAN_ROLE_WORDS[person.role]} · {countNoun(person.points, 'point')}
            </>
          }
          side={
            !isMe && role !== 'member' && <PersonKeys clan={clan} person={person} name={name} role={role} work={work} />
          }
        />
      )
    })}
  </Rows>
)

/**
 * Mind the two roles: `role` is that of the player who looks, while `person.role` is that of the
 * member in the row.
 */
interface PersonKeysProps extends Omit<ClanPeopleProps, 'me'> {
  person: ClanMember
  name: string
}

/**
 * The buttons for another member: the leader can change their role or remove them, an officer can only remove plain
 * members.
 */
function PersonKeys({ clan: { id: clan }, person: { addr: who, role: theirs }, name, role, work }: PersonKeysProps) {
  // Promoting, demoting and handing over the lead all write the same kind of record and differ
  // only in the role given. Making Kofi an officer, for example, writes the role 'officer' with
  // Kofi's address.
  const give = (next: ClanRole, message: string) => work.write({ op: 'role', clan, who, role: next }, message)
  // An officer skips the first group and sees at most the remove button. Handing over the lead and
  // removing someone are written only from the second step, onYes, while the two role pills write
  // at the first press.
  return (
    <span className={styles.keys}>
      {role === 'leader' && (
        <>
          {theirs === 'member' ? (
            <Pill disabled={work.busy} onClick={() => give('officer', `${name} is an officer.`)}>
              Make officer
            </Pill>
          ) : (
            <Pill disabled={work.busy} onClick={() => give('member', `${name} is a member.`)}>
              Make member
            </Pill>
          )}
          <TwoStep
            small
            work={work}
            yes="Yes, hand it over"
            onYes={() => give('leader', `${name} leads the clan now.`)}
          >
            Make leader
          </TwoStep>
        </>
      )}
      {mayRemove(role, theirs) && (
        <TwoStep
          small
          work={work}
          yes="Yes, remove"
          label={`Remove ${name}`}
          onYes={() => work.write({ op: 'kick', clan, who }, `${name} is out.`)}
        >
          ✕
        </TwoStep>
      )}
    </span>
  )
}

/** The players who ask to join, for those who can let them in. */
export function ClanAsks({ clan: { id: clan, asks }, work }: Pick<ClanPeopleProps, 'clan' | 'work'>) {
  // With nobody asking, the heading is left out too.
  if (asks.length === 0) return null
  // No role is checked here, so the caller must show this only to those who may let people in.
  // Turning someone down writes the same 'kick' record as removing a member, with the asker's
  // address; letting them in writes 'accept'.
  return (
    <div className={styles.part}>
      <h3>Asking to join</h3>
      <ul className={styles.asks}>
        {asks.map((person) => {
          const who = person.addr
          const name = clanPersonLabel(person)
          return (
            <li key={who}>
              <KnownFace address={who} name={name} size={36} />
              <b>{name}</b>
              <Button disabled={work.busy} onClick={() => work.write({ op: 'kick', clan, who }, 'Turned down.')}>
                No
              </Button>
              <Button
                kind="main"
                disabled={work.busy}
                onClick={() => work.write({ op: 'accept', clan, who }, `${name} is in.`)}
              >
                Let in
              </Button>
            </li>
          )
        })}
      </ul>
    </div>
  )
}
