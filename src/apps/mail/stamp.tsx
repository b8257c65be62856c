import { addressOfKey } from '#people/known-person.ts'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import styles from './mail.module.css'

interface StampProps {
  /**
   * For somebody who wrote the letter, the key that signed it; null if nobody vouches for them. For somebody who gets
   * it, their address, or the name that was typed.
   */
  who: string | null | undefined
  /** The name to show if the person is not known. */
  name: string
  size?: number
}

/**
 * A stamp with the face of the person who wrote the letter, or who gets it. The face is found by key or address,
 * because anyone can write any name.
 */
export function Stamp({ who, name, size = 56 }: StampProps) {
  const person = usePerson(who)
  return (
    <span className={who ? styles.stamp : `${styles.stamp} ${styles.odd}`} style={{ width: size, height: size }}>
      <Face
        pic={person?.pic ?? null}
        name={person?.name ?? name}
        who={who && addressOfKey(who)}
        size={size - 12}
        quiet
      />
    </span>
  )
}
