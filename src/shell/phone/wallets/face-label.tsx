import type { FaceSummary } from '#common/types/people.ts'
import { networkName, shortAddress, whoLine } from '#people/face-summary.ts'
import { Face } from '#ui/people/face.tsx'
import styles from './face-label.module.css'

interface FaceLabelProps {
  face: FaceSummary
  amount?: string
  /** The amount in dollars. */
  worth?: string
  tag?: string
  size?: number
}

/** A wallet as a person: picture, name, who it is on the network, address. */
export function FaceLabel({ face, amount, worth, tag, size = 48 }: FaceLabelProps) {
  const who = whoLine(face)
  return (
    <span className={styles.face}>
      <Face pic={face.pic} name={networkName(face)} who={face.address} ring={face.ring} size={size} />
      <span className={styles.names}>
        <b>
          {face.nickname} {tag && <em>{tag}</em>}
        </b>
        {who && <small>{who}</small>}
        {face.address && <small title={face.address}>{shortAddress(face.address)}</small>}
      </span>
      {amount && (
        <span className={styles.amount}>
          {worth && <b>{worth}</b>}
          <span className={worth ? styles.exact : undefined}>{amount}</span>
        </span>
      )}
    </span>
  )
}
