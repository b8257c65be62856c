import styles from './clan.module.css'
import type { ClanRole } from './clan.ts'

const CROWN = 'M4 19L2.5 7L8 11.5L12 4L16 11.5L21.5 7L20 19Z'
const STAR = 'M12 2.5l2.9 6.2l6.8 .8l-5 4.7l1.3 6.7L12 17.6l-6 3.3l1.3-6.7l-5-4.7l6.8-.8Z'

/** A crown for the leader, a star for an officer, and nothing for a member. */
export const RoleSign = ({ role }: { role: ClanRole }) =>
  role === 'member' ? null : (
    <svg className={styles.sign} viewBox="0 0 24 24" aria-hidden="true">
      <path d={role === 'leader' ? CROWN : STAR} />
    </svg>
  )
