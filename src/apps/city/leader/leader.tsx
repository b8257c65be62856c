// The leader's button in the city's top bar, and the card that it opens: who runs the city, and how many people
// approve.
import { type HeadOfState, OFFICE_TITLES, type Office } from '#games/nations/head.ts'
import type { ApprovalPart } from '../sim/reports/approval.ts'
import { ChipCard, type ChipCardPlace } from './chip-card.tsx'
import { Gauge, gaugeTone } from './gauge.tsx'
import { HeadStats } from './head-stats.tsx'
import styles from './leader.module.css'
import { PersonPicture } from './person-picture.tsx'

export interface LeaderInfo {
  picture: string | null
  title: Office
  /** The leader, like "#203 Lena", "#203" or "Lena"; the start of their address if nothing else is known. */
  who: string
  /** The nation's name; null if the leader has no nation. */
  nation: string | null
  head: HeadOfState | null
}

interface LeaderProps {
  leader: LeaderInfo
  /** The city's name. */
  city: string
  /** Percent. */
  approval: number
}

const approvalText = (approval: number, city: string) => `${approval}% approve of how ${city || 'the city'} is run`

interface LeaderButtonProps extends LeaderProps {
  phone: boolean
  /** Whether the card is open. */
  open: boolean
  onToggle: () => void
}

export const LeaderButton = ({ leader, city, approval, phone, open, onToggle }: LeaderButtonProps) => {
  const title = OFFICE_TITLES[leader.title]
  const tip = `${title} ${leader.who}: ${approvalText(approval, city)}`
  return (
    <button
      type="button"
      className={styles.button}
      data-card="leader"
      data-tone={gaugeTone(approval)}
      aria-expanded={open}
      aria-label={tip}
      title={tip}
      onClick={onToggle}
    >
      <PersonPicture picture={leader.picture} size={phone ? 24 : 22} />
      {!phone && title}
      <b>{approval}%</b>
    </button>
  )
}

interface HeadOfStateCardProps extends LeaderProps, ChipCardPlace {
  parts: readonly ApprovalPart[]
}

const PARTS_SHOWN = 5

export function HeadOfStateCard({ leader, city, approval, parts, ...place }: HeadOfStateCardProps) {
  const { picture, title, who, nation, head } = leader
  const leads = title !== 'mayor' && nation ? `Leads ${nation}, and runs` : 'Runs'
  return (
    <ChipCard id="leader" label="The head of state" {...place}>
      <div className={`${styles.person} ${styles.large}`}>
        <PersonPicture picture={picture} size={52} />
        <p>
          <b>
            {OFFICE_TITLES[title]} {who}
          </b>
          <small>
            {leads} {city || 'the city'}
          </small>
        </p>
      </div>
      <Gauge pct={approval} label={approvalText(approval, city)} />
      {parts.length > 0 ? (
        <ul className={styles.parts}>
          {parts.slice(0, PARTS_SHOWN).map(({ what, d }) => (
            <li key={what} data-up={d > 0}>
              <b>{d > 0 ? `+${d}` : d}</b>
              {what}
            </li>
          ))}
        </ul>
      ) : (
        <p className="quiet">Nobody lives here yet to have a view.</p>
      )}
      {head && (
        <div className={styles.standing}>
          <small className="quiet">All cities, as last saved on chain</small>
          <HeadStats head={head} />
        </div>
      )}
    </ChipCard>
  )
}
