/*
 * Shows the player's own clan: its facts, talk, people and the actions their role allows. The role
 * is looked up in `clan.people` and decides which controls appear, while changes go out through
 * `work.write`. Opening the form replaces the row of buttons, so editing and leaving are never
 * offered together. The talk is keyed by clan id, so moving to another clan starts it afresh
 * instead of mixing two conversations.
 */
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { formatCityCount } from '../../words.ts'
import styles from './clan.module.css'
import { CLAN_COLORS, CLAN_MAX_PEOPLE, type ClanView } from './clan.ts'
import { ClanFormFields } from './clan-form.tsx'
import { ClanAsks, ClanPeople } from './clan-people.tsx'
import { ClanTag } from './clan-tag.tsx'
import { ClanTalk } from './clan-talk.tsx'
import type { ClanForm } from './clans.ts'
import { TwoStep } from './two-step.tsx'
import type { ClanWork } from './use-clan-work.ts'

interface OwnClanProps {
  me: string
  clan: ClanView
  work: ClanWork
  /**
   * Null while nothing is being edited. The parent holds it, so unsaved values survive a new
   * reading of the clan.
   */
  form: ClanForm | null
  setForm: (form: ClanForm | null) => void
}

/** The clan that the player is in. */
export function OwnClan({ me, clan, work, form, setForm }: OwnClanProps) {
  // `color` can be null but the form needs a string, so editing such a clan starts from the first
  // of CLAN_COLORS.
  const { id, tag, name, motto, open, color, people, points } = clan
  // If the player is not among the people, they count as a plain member, the role with the fewest
  // controls.
  const role = people.find(({ addr }) => addr === me)?.role ?? 'member'
  const isLeader = role === 'leader'
  // Sends the tag only if it changed: with 'OWL' left as it was, the spread of `false` adds no
  // key. The other fields are always sent, even an empty motto.
  const save = (next: ClanForm) => {
    const { tag: typed, ...rest } = next
    work.write({ op: 'edit', clan: id, ...rest, ...(typed !== tag && { tag: typed }) }, 'Saved.')
  }
  // A leader with others in the clan is offered Disband instead of Leave. A leader who is alone
  // gets Leave, with a warning that the clan ends too; everybody else gets the plain Leave.
  return (
    <>
      <Card>
        <p>
          <b className={styles.name}>
            <ClanTag tag={tag} color={color} /> {name}
          </b>
          <small className="quiet">
            {motto && `“${motto}” · `}
            {open ? 'Open to anyone' : 'Asks to join'} · {people.length} of {CLAN_MAX_PEOPLE} · this week{' '}
            <b>{formatCityCount(points)}</b> points
          </small>
        </p>
      </Card>
      <ClanTalk key={id} me={me} clan={id} />
      {role !== 'member' && <ClanAsks clan={clan} work={work} />}
      <ClanPeople me={me} clan={clan} role={role} work={work} />
      <p className="quiet">
        People of one clan never raid each other. A raid that holds counts 25 for the raider's clan, a city that holds
        10; rounds in the Ravid and play in Brevhold count too, at most 300 a person a day. A new week starts Monday.
      </p>
      {form ? (
        <ClanFormFields
          form={form}
          setForm={setForm}
          busy={work.busy}
          title={name}
          label="Save"
          ownTag={tag}
          onSubmit={save}
        />
      ) : (
        <Buttons>
          {isLeader && (
            <Button
              icon={<CityIcon name="pencil" size={18} />}
              onClick={() => setForm({ name, tag, color: color ?? CLAN_COLORS[0], open, motto })}
            >
              Change
            </Button>
          )}
          {isLeader && people.length > 1 ? (
            <TwoStep
              work={work}
              yes="Yes, end it for everyone"
              onYes={() => work.write({ op: 'disband', clan: id }, 'The clan is no more.')}
            >
              Disband
            </TwoStep>
          ) : (
            <TwoStep
              work={work}
              yes={isLeader ? 'Yes, leave (it ends with you)' : 'Yes, leave'}
              onYes={() => work.write({ op: 'leave', clan: id }, 'You left the clan.')}
            >
              Leave
            </TwoStep>
          )}
        </Buttons>
      )}
    </>
  )
}
