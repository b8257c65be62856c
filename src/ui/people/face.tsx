import { useState } from 'react'
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { hueOf } from '#common/texts/hue.ts'
import type { FaceRing } from '#common/types/people.ts'
import { quietPicture } from '#people/pictures/references.ts'
import { ringClass } from '#people/rings.ts'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import styles from './face.module.css'

interface FaceProps {
  /** The address to load the picture from; null for somebody without a picture. */
  pic: string | null
  /**
   * If there is no picture, or it doesn't load, the first letter of this name is shown, or the last two digits of a
   * number such as "#2010". Somebody without a name gets the shape of a person.
   */
  name: string
  /**
   * The person's address. It decides the colour behind their letter, because somebody else could use the same name, but
   * not the same address.
   */
  who?: string | null
  ring?: FaceRing
  /**
   * Only shows pictures that are on chain. Set this for strangers: if their picture came from a server of their own,
   * they would learn who looks at it.
   */
  quiet?: boolean
  /** In pixels. */
  size?: number
}

/**
 * Whether this is a real name, and not what screens call somebody without one, such as "You", "Someone on Quenrix",
 * "1Kx9pQ…7fRa" or "1Kx9pQ…@home.example".
 */
const isName = (name: string): boolean =>
  name !== '' &&
  !/^(?:you|someone(?: on quenrix)?|somebody|anon(?:ymous)?|\?|1\w{3,}….*)$/i.test(name) &&
  !looksLikeAddress(name.split('@')[0])

/** "Mira" → "M"; for a number, its last two digits, since the first are often the same: "#2010" → "10". */
const signOf = (name: string): string =>
  /^#\d+$/.test(name)
    ? name.slice(1).slice(-2)
    : name
        .replace(/^[$#@]/, '')
        .charAt(0)
        .toUpperCase()

/** Shows somebody's picture. Write their name beside it, because screen readers skip the picture. */
export function Face({ pic: given, name, who, ring, quiet = false, size = 36 }: FaceProps) {
  const pic = quiet ? quietPicture(given) : given
  const [broken, setBroken] = useState<string | null>(null)
  const shown = pic !== null && pic !== broken
  const look = { width: size, height: size, fontSize: size * 0.42, '--hue': hueOf(who || name) }
  if (!shown) {
    return (
      <span aria-hidden="true" className={styles.face} style={look}>
        {isName(name) ? signOf(name) : <Figure />}
      </span>
    )
  }
  return (
    <StrangersPicture
      src={pic}
      alt=""
      loading="lazy"
      referrerPolicy="no-referrer"
      className={styles.face + ringClass(ring)}
      style={look}
      onError={() => setBroken(pic)}
    />
  )
}

/** The shape of a person. */
const Figure = () => (
  <svg viewBox="0 0 24 24" width="58%" fill="currentColor" aria-hidden="true">
    <path d="M12 12a4.2 4.2 0 1 0 0-8.4a4.2 4.2 0 0 0 0 8.4ZM4 20.4c.5-4.2 3.6-6.6 8-6.6s7.5 2.4 8 6.6Z" />
  </svg>
)
