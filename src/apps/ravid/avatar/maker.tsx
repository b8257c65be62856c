// The avatar maker: what the player looks like to everybody else in the shared worlds.
import { type CSSProperties, useEffect, useId, useState } from 'react'
import { newId } from '#common/random.ts'
import type { PoseState } from '#games/avatars/pose/mover.ts'
import { parseAvatarCode } from '#games/looks/avatar-code.ts'
import { type AvatarLook, normalizeAvatarLook } from '#games/looks/avatar-look.ts'
import { defaultAvatarLook } from '#games/looks/default-look.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { TextBox } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { LargeDialog } from '../panel/large-dialog.tsx'
import styles from './avatar.module.css'
import { isAsked, LOOK_ROWS, type LookRow } from './rows.ts'
import { avatarHeads } from './studio.ts'
import { TurningAvatar } from './turning-avatar.tsx'

/**
 * The keys are also the keys of `LOOK_ROWS`, except 'brevhold', which has no rows and shows
 * `PasteCode` instead. `LOOK_ROWS` is keyed by plain strings, so the compiler doesn't notice a tab
 * without rows.
 */
const TABS = {
  body: 'Body',
  face: 'Face',
  hair: 'Hair',
  clothes: 'Clothes',
  extras: 'Extras',
  brevhold: 'Paste from Brevhold',
} as const
export type MakerTab = keyof typeof TABS

/**
 * The names serve as the labels of the pills and as the value of the `pose` state. The objects are
 * made once, so a render with the same pose passes the same object and doesn't make
 * `TurningAvatar` show it again.
 */
const POSES: Readonly<Record<string, PoseState>> = {
  Stand: { anim: 'stand' },
  Walk: { anim: 'walk' },
  Wave: { anim: 'emote' },
  'Fists up': { anim: 'stand', fight: true, weapon: 'fists' },
}

interface AvatarMakerProps {
  /** The look to start with; null for the random look that follows from `seed`. */
  readonly initial: object | null
  /**
   * Used only if `initial` is null, and only when the maker mounts.
   */
  readonly seed: string
  /**
   * Read once, at mounting. The badge removes the maker when it closes, so the next opening can
   * start on another tab.
   */
  readonly startTab: MakerTab
  /**
   * Gets the finished look. The caller has to store it and close the maker.
   */
  readonly onSave: (look: AvatarLook) => void
  readonly onClose: () => void
}

/**
 * Works on a draft: the rows, the pasted code and "Surprise me" all change `look` here, and the
 * mirror shows it at once. Only "Wear this avatar" hands the draft out; "Back" drops it.
 */
export default function AvatarMaker({ initial, seed, startTab, onSave, onClose }: AvatarMakerProps) {
  const id = useId()
  // The initialiser is a function so that the starting look is worked out once. Later changes to
  // `initial` or `seed` don't overwrite what the player is editing.
  const [look, setLook] = useState(() => normalizeAvatarLook(initial ?? defaultAvatarLook(seed)))
  const [tab, setTab] = useState<MakerTab>(startTab)
  const [pose, setPose] = useState('Stand')
  // Each change goes through `normalizeAvatarLook`, because the rows pass values of unknown type.
  // The other fields are copied from the current look: picking a brow style replaces `brows` and
  // passes on the rest.
  const change = (field: keyof AvatarLook, value: unknown) => setLook(normalizeAvatarLook({ ...look, [field]: value }))
  return (
    <LargeDialog labelledBy={id} onClose={onClose} className={styles.maker}>
      <div className={styles.mirror}>
        <TurningAvatar
          look={look}
          pose={POSES[pose] ?? {}}
          isClose={tab === 'face' || tab === 'hair'}
          className={styles.figure}
        />
        <h2 id={id}>Your avatar</h2>
        <Button className={styles.surprise} onClick={() => setLook(defaultAvatarLook(newId()))}>
          <span aria-hidden="true">🎲</span> Surprise me
        </Button>
        <div className={styles.poses}>
          {Object.keys(POSES).map((name) => (
            <Pill key={name} pressed={name === pose} onClick={() => setPose(name)}>
              {name}
            </Pill>
          ))}
        </div>
      </div>
      <div className={styles.page}>
        <Tabs small label="What to change" options={TABS} value={tab} onChange={setTab} />
        {tab === 'brevhold' && <PasteCode onLook={setLook} />}
        {LOOK_ROWS[tab]
          ?.filter((row) => isAsked(row, look))
          .map((row) => (
            <Row key={row.field} row={row} look={look} onPick={(value) => change(row.field, value)} />
          ))}
      </div>
      <footer className={styles.foot}>
        <Buttons>
          <Button onClick={onClose}>Back</Button>
          <Button kind="main" onClick={() => onSave(look)}>
            Wear this avatar
          </Button>
        </Buttons>
      </footer>
    </LargeDialog>
  )
}

interface RowProps {
  readonly row: LookRow
  readonly look: AvatarLook
  /**
   * The type is unknown because the kinds of rows differ: a flag passes a boolean, the others pass
   * a string.
   */
  readonly onPick: (value: unknown) => void
}

/**
 * Tells the kinds of rows apart by the property they have: `flag` gives one toggle, `colors` gives
 * swatches, and `choices` gives pills or, with `pictured`, heads.
 */
function Row({ row, look, onPick }: RowProps) {
  const value = look[row.field]
  // A flag needs no fieldset, since its pill carries the label. A click passes the opposite of the
  // current value, so a missing value counts as off and becomes true.
  if ('flag' in row)
    return (
      <Pill className={styles.flag} pressed={value === true} onClick={() => onPick(!value)}>
        {row.label}
      </Pill>
    )
  return (
    <fieldset className={styles.row}>
      <legend>{row.label}</legend>
      {'colors' in row && (
        <div className={styles.swatches}>
          {row.colors.map((color, place) => (
            <button
              key={color}
              type="button"
              aria-label={color ? `Color ${place + 1}` : 'None'}
              aria-pressed={color === value}
              className={color ? undefined : styles.none}
              style={{ '--of': color } as CSSProperties}
              onClick={() => onPick(color)}
            />
          ))}
        </div>
      )}
      {'choices' in row && row.pictured && <Heads row={row} choices={row.choices} look={look} onPick={onPick} />}
      {'choices' in row && !row.pictured && (
        <div className={styles.pills}>
          {Object.entries(row.choices).map(([code, name]) => (
            <Pill key={code} pressed={code === value} onClick={() => onPick(code)}>
              {name}
            </Pill>
          ))}
        </div>
      )}
    </fieldset>
  )
}

/** Shows a picture of the avatar's head for each choice. */
function Heads({ row: { field }, choices, look, onPick }: RowProps & { choices: Readonly<Record<string, string>> }) {
  // Matched to `codes` by position. While there is no picture at a place, the button shows an
  // empty `<i>` and can already be clicked.
  const [heads, setHeads] = useState<readonly string[]>([])
  const codes = Object.keys(choices)
  // The look without the field that this row changes, as text, so that the effect compares it by
  // content. Picking another hair style leaves the text the same and paints nothing anew; another
  // skin colour changes it, and all heads are painted again.
  const rest = JSON.stringify({ ...look, [field]: null })
  useEffect(() => {
    const closed = new AbortController()
    // Builds on `rest`, not on `look`, so the effect uses nothing that isn't in its dependencies.
    // The order of the codes must stay that of `codes` above.
    const looks = Object.keys(choices).map((code) => normalizeAvatarLook({ ...JSON.parse(rest), [field]: code }))
    // After an abort `avatarHeads` still resolves, with the heads painted so far. The check drops
    // that partial list, which belongs to an older look.
    void avatarHeads(looks, 64, closed.signal).then((painted) => closed.signal.aborted || setHeads(painted))
    return () => closed.abort()
  }, [rest, field, choices])
  return (
    <div className={styles.heads}>
      {codes.map((code, at) => (
        <button key={code} type="button" aria-pressed={look[field] === code} onClick={() => onPick(code)}>
          {heads[at] ? <img src={heads[at]} alt="" /> : <i />}
          {choices[code]}
        </button>
      ))}
    </div>
  )
}

const NO_CODE =
  'That isn\'t a Brevhold avatar code. In Brevhold, open your avatar and tap "Use it in Quenrix\'s Ravid".'

/**
 * Puts a pasted avatar into the maker's draft. It isn't saved until the player chooses to wear it,
 * as the message says.
 */
function PasteCode({ onLook }: { onLook: (look: AvatarLook) => void }) {
  const [typed, setTyped] = useState('')
  // Null before the first try, then the outcome of the latest one. Typing doesn't change it.
  const [said, setSaid] = useState<{ error: string } | { done: true } | null>(null)
  const take = () => {
    const look = parseAvatarCode(typed)
    setSaid(look ? { done: true } : { error: NO_CODE })
    // A code that can't be read leaves both the draft and the typed text alone, so the player can
    // correct it.
    if (!look) return
    onLook(normalizeAvatarLook(look))
    // Emptying the box also disables the button, so the same code isn't taken twice by a second
    // press.
    setTyped('')
  }
  return (
    <>
      <p className="quiet">
        In Brevhold, open your avatar and tap "Use it in Quenrix's Ravid". It copies a code; paste it here. Your photo
        face stays in Brevhold: here everyone's face is drawn.
      </p>
      <TextBox
        label="Your Brevhold avatar's code"
        placeholder="brevhold-avatar:…"
        rows={3}
        value={typed}
        error={said && 'error' in said ? said.error : null}
        onChange={setTyped}
      />
      <Button disabled={!typed.trim()} onClick={take}>
        Use this avatar
      </Button>
      <p role="status">{said && 'done' in said && "That's your Brevhold avatar. Save it to wear it here."}</p>
    </>
  )
}
