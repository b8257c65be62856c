import { addressOfKey } from '#people/known-person.ts'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import styles from './mail.module.css'

interface StampProps {
  /** The key that signed the letter, or an address; null if nobody vouches for who wrote it. */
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
