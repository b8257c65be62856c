// The six steps of a new election.
import { useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { useFileUrl } from '#pieces/media/use-file-url.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Options } from '#ui/controls/options.tsx'
import { Icon } from '#ui/icon.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import { Face } from '#ui/people/face.tsx'
import { Asker, Chips } from '../marks.tsx'
import { Answers } from '../poll/answers.tsx'
import styles from '../polls.module.css'
import { dateText } from '../texts.ts'
import {
  ANSWERS_MAX,
  ANSWERS_MIN,
  DAYS_MAX,
  type Form,
  INVITES_MAX,
  LOGO_TYPES,
  localText,
  previewOf,
  settled,
  within,
} from './form.ts'

/**
 * What the step screens share. The form lives with the caller: a screen draws what it is given and
 * reports each edit through `change`. The one thing kept locally is the text being typed in a
 * number field.
 */
interface StepProps {
  form: Form
  /**
   * Takes only the fields that differ. Fields that depend on each other go in one call, as when
   * choosing invited voters also sets the mode and the single answer.
   */
  change: (fields: Partial<Form>) => void
  walletName: string
}

/**
 * In seconds, like the times that `settled` returns. It is used for the suggested opening and
 * closing times.
 */
const DAY = 86_400
/**
 * Placeholders for the first two answers; from the third on, the field says "Another answer".
 */
const SAMPLES = ['Rye with caraway', 'Plain white']

/**
 * The number of answers stays between the two bounds because the buttons disappear: none can be
 * taken out when two are left, and none added at twelve. Blank answers may stay in the list, since
 * `settled` drops them later. For invited voters the choice between one and several is locked, as
 * their ballots take one answer.
 */
export function QuestionStep({ form, change }: StepProps) {
  const { options, multi, max, who } = form
  // Copies the list and the one answer that changes, and leaves the other objects alone. A new
  // form holds the same blank object twice, so writing into it directly would fill both answers at
  // once. Changing the label of answer 2 keeps the line under it.
  const changeOption = (at: number, fields: Partial<Form['options'][number]>) =>
    change({ options: options.map((option, other) => (other === at ? { ...option, ...fields } : option)) })
  // The "Up to" field allows 12 whatever the number of answers; the preview lowers it. A limit of
  // 5 with three filled answers is shown to voters as 3.
  return (
    <>
      <Field
        focused
        label="The question"
        maxLength={300}
        placeholder="Who chairs the club next year?"
        value={form.question}
        onChange={(question) => change({ question })}
      />
      <TextBox
        label="What it is about (optional)"
        maxLength={2000}
        placeholder="What voters should know: what the vote decides, how it is run."
        value={form.desc}
        onChange={(desc) => change({ desc })}
      />
      <fieldset className={styles.options}>
        <legend>The answers</legend>
        {options.map((option, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an answer is known by its place.
          <div key={at}>
            <b aria-hidden="true">{at + 1}</b>
            <div>
              <Field
                hideLabel
                label={`Answer ${at + 1}`}
                maxLength={80}
                placeholder={SAMPLES[at] ?? 'Another answer'}
                value={option.label}
                onChange={(label) => changeOption(at, { label })}
              />
              <Field
                hideLabel
                label={`A line under answer ${at + 1}`}
                maxLength={280}
                placeholder="A line under it, optional"
                value={option.about}
                onChange={(about) => changeOption(at, { about })}
              />
            </div>
            {options.length > ANSWERS_MIN && (
              <IconButton
                label="Take this answer out"
                onClick={() => change({ options: options.filter((_, other) => other !== at) })}
              >
                <Icon name="close" size={16} />
              </IconButton>
            )}
          </div>
        ))}
        {options.length < ANSWERS_MAX && (
          <Button
            kind="quiet"
            icon={<Icon name="add" size={16} />}
            onClick={() => change({ options: [...options, { label: '', about: '' }] })}
          >
            Another answer
          </Button>
        )}
      </fieldset>
      <h3>How many can a voter choose?</h3>
      <Choices
        label="How many can a voter choose?"
        options={{ one: 'One', several: 'Several' }}
        value={multi ? 'several' : 'one'}
        disabled={who === 'invite'}
        onChange={(choice) => change({ multi: choice === 'several' })}
      />
      {multi && (
        <NumberField
          label="Up to"
          value={max}
          least={2}
          most={ANSWERS_MAX}
          onChange={(value) => change({ max: value })}
        />
      )}
    </>
  )
}

interface NumberFieldProps {
  label: string
  hint?: string
  value: number
  /**
   * Also what is reported for an empty field, a zero or text that is not a number.
   */
  least: number
  most: number
  after?: string
  onChange: (value: number) => void
}

/** A whole number. The typed text stays as it is until the user leaves the field. */
function NumberField({ label, hint, value, least, most, after, onChange }: NumberFieldProps) {
  // Null while the field is not being edited, and then `value` is shown. Without this text,
  // clearing "50" to type 7 would put the lowest number back at once, and the user would end up
  // with 17 instead of 7.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <Field
      label={label}
      hint={hint}
      after={after}
      inputMode="numeric"
      value={typed ?? String(value)}
      onChange={(value) => {
        setTyped(value)
        // The form gets a valid number at each keystroke, even if the field shows something else.
        // With bounds 1 and 365, typing 999 reports 365 and "2.9" reports 2; the field shows the
        // corrected number once the user leaves it.
        onChange(within(value, least, most))
      }}
      onBlur={() => setTyped(null)}
    />
  )
}

/**
 * Choosing invited voters also sets a secret ballot with one answer, so the form never holds a
 * combination that the other steps lock. Going back to another group changes only `who`: the mode
 * and the single answer stay as the invitation set them.
 */
export const VotersStep = ({ form: { who, invites }, change }: StepProps) => (
  <>
    <Options
      label="Who can vote?"
      value={who}
      onChange={(next) => change(next === 'invite' ? { who: next, mode: 'encrypted', multi: false } : { who: next })}
      options={[
        {
          id: 'anyone',
          title: 'Anybody with Quenrix',
          note: 'One vote per identity, its linked keys counted as one.',
        },
        { id: 'numbers', title: 'Quenrix number holders', note: 'Only people who hold a number can vote.' },
        {
          id: 'invite',
          title: 'The people you invite',
          note: 'For a club, a company, a union, a board. You get a code and a link for each voter; they vote in any browser with no account. Always a secret ballot, one answer each.',
        },
      ]}
    />
    {who === 'invite' && (
      <NumberField
        label="How many invitations"
        hint="One per voter, up to 100,000. Make a few spare."
        value={invites}
        least={1}
        most={INVITES_MAX}
        onChange={(value) => change({ invites: value })}
      />
    )}
  </>
)

/**
 * The disabled options follow the same rules as `settled`: several answers rule out the secret
 * ballot, and invited voters rule out everything else. The marked option is the settled mode, not
 * the chosen one. If "encrypted" was chosen and voters may then pick several answers, "sealed" is
 * marked while the form still holds "encrypted", so going back to one answer brings the secret
 * ballot back.
 */
export function SecrecyStep({ form, change }: StepProps) {
  const { multi, who } = form
  // Starts with a space because it is joined directly to the end of the note; it is empty when
  // voters choose one answer.
  const single = multi ? ' Takes one answer: choose One on the first step to use it.' : ''
  const invited = who === 'invite'
  return (
    <>
      <Options
        label="How secret is a vote?"
        value={settled(form).mode}
        onChange={(mode) => change({ mode })}
        options={[
          {
            id: 'encrypted',
            title: 'Secret ballot',
            tag: 'recommended',
            disabled: multi,
            note: `Sealed on the voter's device, proven to be one valid choice without opening it, and cast by a token that cannot be traced to anybody. After it closes, the trustees open only the total. Anybody can check every ballot and the count.${single}`,
          },
          {
            id: 'sealed',
            title: 'Sealed until it closes',
            disabled: invited,
            note: 'Each vote is a hash until the poll closes; then voters reveal. Nobody sees a trend while it is open, and afterwards everybody sees who chose what.',
          },
          {
            id: 'open',
            title: 'Public votes',
            disabled: invited,
            note: 'Every vote shows at once, with who cast it. Right for a pizza, wrong for anything with a cost to saying it.',
          },
        ]}
      />
      {invited && (
        <p className={styles.quiet}>
          An election by invitation is always a secret ballot: the invitation buys the token that casts it.
        </p>
      )}
    </>
  )
}

/**
 * The form keeps both times as local text for the date fields, and `settled` turns them into
 * seconds for the summary. An empty opening time is what "Now" means, so emptying that field also
 * switches the choice back to "Now".
 */
export function WhenStep({ form, change }: StepProps) {
  const { opensAt, closeMode, days, closesAt } = form
  // Read once for each render, so that the suggested times and the summary below count from the
  // same moment.
  const now = unixNow()
  // `opens` is 0 when voting starts at once. `closes` is 0 while the closing time is empty or
  // unreadable, and the summary then shows "…".
  const { opens, closes } = settled(form, now)
  // Suggests a closing time only if none was entered, so switching back and forth keeps what the
  // user typed. The suggestion is three days after the opening: if voting opens tomorrow, it is
  // four days from now. It does not move along if the opening is changed later.
  const chooseClose = (next: Form['closeMode']) =>
    change({ closeMode: next, ...(next === 'at' && !closesAt && { closesAt: localText((opens || now) + 3 * DAY) }) })
  return (
    <>
      <h3>Opens</h3>
      <Choices
        label="Opens"
        options={{ now: 'Now', later: 'Later' }}
        value={opensAt ? 'later' : 'now'}
        onChange={(choice) => change({ opensAt: choice === 'later' ? localText(now + DAY) : '' })}
      />
      {opensAt && (
        <Field label="Opens at" type="datetime-local" value={opensAt} onChange={(opensAt) => change({ opensAt })} />
      )}
      <h3>Closes</h3>
      <Choices
        label="Closes"
        options={{ days: 'After some days', at: 'At a time' }}
        value={closeMode}
        onChange={chooseClose}
      />
      {closeMode === 'days' ? (
        <NumberField
          label="Days open"
          after="days after it opens"
          value={days}
          least={1}
          most={DAYS_MAX}
          onChange={(value) => change({ days: value })}
        />
      ) : (
        <Field label="Closes at" type="datetime-local" value={closesAt} onChange={(closesAt) => change({ closesAt })} />
      )}
      <p className={styles.quiet}>
        Open {opens > now ? dateText(opens) : 'now'} until {closes > 0 ? dateText(closes) : '…'}. A vote outside that
        time does not count, and the times are on chain with the question: nobody can move them.
      </p>
    </>
  )
}

/**
 * A chosen file goes into the form whatever its type or size; the check of this step in `STEPS`
 * then holds the user back. The Morvik box is hidden for invited voters, but its value stays in
 * the form.
 */
export function LookStep({ form: { orgName, logo, who, onMorvik }, change, walletName }: StepProps) {
  // Only the listed picture types are previewed. Size is not looked at here, so a PNG of 3 MB does
  // show, and the step still reports it as too large.
  const picture = useFileUrl(logo && LOGO_TYPES.includes(logo.type) ? logo : null)
  return (
    <>
      <Field
        label="Your organization's name (optional)"
        maxLength={60}
        placeholder={walletName ? `Shown instead of ${walletName}` : 'Vyk Club'}
        value={orgName}
        onChange={(orgName) => change({ orgName })}
      />
      <div className={styles.logo}>
        <Face pic={picture} name={orgName.trim() || walletName || 'Pravel'} size={76} />
        <div>
          <h3>Logo (optional)</h3>
          <p className={styles.quiet}>Square, 1 MB or less; your wallet pays a few sats to put it on chain</p>
          <FileButton small accept={LOGO_TYPES.join(',')} onFile={(file) => change({ logo: file })}>
            Choose a picture
          </FileButton>
          {logo && (
            <Button kind="quiet" onClick={() => change({ logo: null })}>
              Take it out
            </Button>
          )}
        </div>
      </div>
      {who !== 'invite' && (
        <Check
          label="Show it on Morvik too, where people can vote from the post"
          checked={onMorvik}
          onChange={(checked) => change({ onMorvik: checked })}
        />
      )}
    </>
  )
}

/**
 * Draws everything from `previewOf`, so the user sees the settled values: trimmed texts, no blank
 * answers, and the mode that will really apply. The answers are disabled and pressing them does
 * nothing.
 */
export function ReviewStep({ form }: StepProps) {
  // The preview and the "Now" in the facts use the same moment, so they agree on whether voting
  // has started.
  const now = unixNow()
  const poll = previewOf(form, now)
  // The preview leaves `opens` out when voting starts at once. The default of 0 lies before `now`,
  // so the line reads "Now until …".
  const { mode, who, opens = 0, closes = 0 } = poll
  const voters = {
    invite: `${groupDigits(form.invites)} invited, by code or link, in any browser`,
    numbers: 'Quenrix number holders',
    anyone: 'Anybody with Quenrix',
  }[who]
  // Looked up by the settled mode: a secret ballot with several answers is described as "Sealed
  // until it closes".
  const secrecy = {
    encrypted: 'Secret ballot, opened only as a total by the trustees',
    sealed: 'Sealed until it closes, then revealed',
    open: 'Public votes',
  }[mode]
  return (
    <>
      <article className={styles.preview}>
        <Asker poll={poll} me={null} />
        <h2>{poll.question}</h2>
        {poll.desc && <p>{poll.desc}</p>}
        <Chips poll={poll} withStatus />
        <Answers poll={poll} chosen={[]} own={[]} disabled onPress={() => {}} />
      </article>
      <Facts
        rows={{
          Voters: voters,
          Secrecy: secrecy,
          Open: `${opens > now ? dateText(opens) : 'Now'} until ${dateText(closes)}`,
          Cost: `The network pays for the election and every ballot${form.logo ? '; your wallet pays a few sats for the logo' : ''}`,
        }}
      />
    </>
  )
}
