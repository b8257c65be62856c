// Small parts that the polls' screens share: chips, the person who asks, bars.

import { Icon, type IconName } from '#ui/icon.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { Face } from '#ui/people/face.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import type { Poll } from './data/poll.ts'
import styles from './polls.module.css'
import { askerOf, type Chip, chipsOf, logoOf, statusChip } from './texts.ts'

const SIGNS: Readonly<Record<NonNullable<Chip['sign']>, IconName>> = {
  lock: 'lock',
  seal: 'safe',
  eye: 'eye',
  mail: 'send',
}

export const Chips = ({ poll, withStatus }: { poll: Poll; withStatus?: boolean }) => (
  <ul className={styles.chips}>
    {[...(withStatus ? [statusChip(poll)] : []), ...chipsOf(poll)].map(({ text, tone, sign }) => (
      <li key={text} className={tone && styles[tone]}>
        {sign && <Icon name={SIGNS[sign]} size={13} />}
        {startOf(text)}
      </li>
    ))}
  </ul>
)

/** The picture of the organisation that asks, or else the face of the person. */
export function AskerPicture({ poll, name, size }: { poll: Poll; name: string; size: number }) {
  const logo = logoOf(poll)
  if (logo || poll.org?.name) return <Face pic={logo} name={name} size={size} />
  return <KnownFace address={poll.author} name={name} size={size} />
}

export function Asker({ poll, me }: { poll: Poll; me: string | null }) {
  const { name, line } = askerOf(poll, me)
  return (
    <p className={styles.asker}>
      <AskerPicture poll={poll} name={name} size={44} />
      <span>
        <b>{name}</b>
        <small>{line}</small>
      </span>
    </p>
  )
}

/** A bar for a share from 0 to 1. Screen readers skip it, because the text next to it says the number. */
export const Bar = ({ of, leads = true }: { of: number; leads?: boolean }) => (
  <i aria-hidden="true" className={leads ? styles.bar : `${styles.bar} ${styles.behind}`}>
    <i style={{ width: `${Math.round(1000 * of) / 10}%` }} />
  </i>
)
