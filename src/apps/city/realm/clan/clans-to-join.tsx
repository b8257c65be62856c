/*
 * Gives a player without a clan the ways into one: accept an invitation, join or ask from the
 * list, or found a new one. Each choice becomes one operation passed to `work.write`, and the row
 * buttons are disabled while that work is busy. `standing` and `clans` are only read here. The
 * founding form is controlled by the parent, which holds its values between renders.
 */
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { countNoun } from '../../words.ts'
import styles from './clan.module.css'
import { CLAN_COLORS, CLAN_MAX_PEOPLE, type ClanSummary } from './clan.ts'
import { ClanFormFields } from './clan-form.tsx'
import { ClanTag } from './clan-tag.tsx'
import type { ClanForm, ClanStanding } from './clans.ts'
import type { ClanWork } from './use-clan-work.ts'

interface ClansToJoinProps {
  standing: ClanStanding
  clans: readonly ClanSummary[]
  work: ClanWork
  /**
   * Null while the form is closed; the "Start a clan" button then takes its place.
   */
  form: ClanForm | null
  setForm: (form: ClanForm | null) => void
}

/**
 * Only the first 20 clans get a row. They keep the order they came in, and the place number is the
 * index plus one.
 */
const SHOWN = 20

/** The colour that a new clan starts with, at random. */
const anyColor = () => CLAN_COLORS[Math.floor(Math.random() * CLAN_COLORS.length)] ?? CLAN_COLORS[0]

/** What players without a clan can do: join one, ask to join one, or start one. */
export function ClansToJoin({ standing, clans, work, form, setForm }: ClansToJoinProps) {
  const { invited, asked } = standing
  // Lets each row in the list look up whether the player has already asked there, which disables
  // its button.
  const hasAsked = new Set(asked.map(({ id }) => id))
  // If the clan was closed to newcomers a moment ago, this only asks to join. So the message waits until the player is
  // in.
  const enter = ({ id, name }: ClanSummary) => work.write({ op: 'join', clan: id }, `You're in ${name}.`, true)
  // Sends the same `join` operation as `enter`; only the message differs. The `false` shows it
  // only while the player is in no clan, so it stays hidden if the clan opened in the meantime and
  // they got in at once.
  const askIn = ({ id, name }: ClanSummary) =>
    work.write({ op: 'join', clan: id }, `Asked ${name}. Their leader or an officer lets you in.`, false)
  // An empty motto is left out of the record: spreading '' adds no key, while 'Who?' adds `motto:
  // 'Who?'`. The message has no condition, so it shows whether or not the player's standing has
  // been read again.
  const found = ({ motto, ...rest }: ClanForm) =>
    work.write({ op: 'found', ...rest, ...(motto && { motto }) }, `${rest.name} is yours.`)
  // In the weekly list, a clan with CLAN_MAX_PEOPLE people still has its row, but its button is
  // disabled.
  return (
    <>
      <p className="quiet">
        A clan is a crew across every game: here, in Brevhold and in the Ravid, its tag beside every one of its people.
        In Viv Evizu its nations never raid each other. One clan at a time.
      </p>
      {invited.length > 0 && (
        <div className={styles.part}>
          <h3>Invited</h3>
          <ul className={styles.clans}>
            {invited.map((clan) => (
              <ClanRow key={clan.id} clan={clan}>
                <Button disabled={work.busy} onClick={() => enter(clan)}>
                  Join
                </Button>
              </ClanRow>
            ))}
          </ul>
        </div>
      )}
      {asked.length > 0 && (
        <div className={styles.part}>
          <h3>Asked</h3>
          <ul className={styles.clans}>
            {asked.map((clan) => (
              <ClanRow key={clan.id} clan={clan} line="waiting for an answer">
                <Button
                  disabled={work.busy}
                  onClick={() => work.write({ op: 'leave', clan: clan.id }, 'Ask taken back.')}
                >
                  Take it back
                </Button>
              </ClanRow>
            ))}
          </ul>
        </div>
      )}
      <div className={styles.part}>
        <h3>Clans this week</h3>
        {clans.length === 0 && <p className="quiet">No clans yet. Be the first.</p>}
        <ol className={styles.clans}>
          {clans.slice(0, SHOWN).map((clan, at) => (
            <ClanRow key={clan.id} clan={clan} place={at + 1}>
              <Button
                disabled={work.busy || clan.members >= CLAN_MAX_PEOPLE || hasAsked.has(clan.id)}
                onClick={() => (clan.open ? enter(clan) : askIn(clan))}
              >
                {clan.open ? 'Join' : 'Ask to join'}
              </Button>
            </ClanRow>
          ))}
        </ol>
      </div>
      {form ? (
        <ClanFormFields
          form={form}
          setForm={setForm}
          busy={work.busy}
          title="Start a clan"
          label="Start it"
          onSubmit={found}
        />
      ) : (
        <Button
          icon={<CityIcon name="plus" size={18} />}
          onClick={() => setForm({ name: '', tag: '', color: anyColor(), open: true, motto: '' })}
        >
          Start a clan
        </Button>
      )}
    </>
  )
}

interface ClanRowProps {
  clan: ClanSummary
  /**
   * Left out for invitations and requests, which are not numbered.
   */
  place?: number
  /** Shown instead of the clan's size and points. */
  line?: string
  /**
   * The button for this row, supplied by the caller because each list offers a different action.
   */
  children: React.ReactNode
}

function ClanRow({ clan: { tag, color, name, members, open, points }, place, line, children }: ClanRowProps) {
  // For an open clan the middle entry is `false`, and `filter(Boolean)` drops it before joining,
  // so no stray separator appears. A closed clan shows three facts, an open one two.
  const facts = [countNoun(members, 'person', 'people'), !open && 'asks to join', countNoun(points, 'point')]
  return (
    <li>
      {place !== undefined && <b className={styles.place}>{place}.</b>}
      <p>
        <b>
          <ClanTag tag={tag} color={color} /> {name}
        </b>
        <small>{line ?? facts.filter(Boolean).join(' · ')}</small>
      </p>
      {children}
    </li>
  )
}
