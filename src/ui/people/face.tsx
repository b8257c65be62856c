import { useState } from 'react'
import { hueOf } from '#common/texts/hue.ts'
import type { FaceRing } from '#common/types/people.ts'
import { quietPicture } from '#people/pictures/references.ts'
import { ringClass } from '#people/rings.ts'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import styles from './face.module.css'

interface FaceProps {
  /** An address that can be loaded; its first letter stands in for a missing or broken picture. */
  pic: string | null
  name: string
  /** Their address: their colour comes from it, which nobody can copy as a name can be. */
  who?: string | null
  ring?: FaceRing
  /** Of somebody who may have written or paid only to be looked at: no host of theirs is asked. */
  quiet?: boolean
  /** In pixels. */
  size?: number
}

/** "Mira" → "M"; of a number the end, in which neighbours differ: "#2010" → "10". */
const signOf = (name: string): string =>
  /^#\d+$/.test(name)
    ? name.slice(1).slice(-2)
    : name
        .replace(/^[$#@]/, '')
        .charAt(0)
        .toUpperCase()

/** Somebody's picture. The name beside it is the screen's to write. */
export function Face({ pic: given, name, who, ring, quiet = false, size = 36 }: FaceProps) {
  const pic = quiet ? quietPicture(given) : given
  const [broken, setBroken] = useState<string | null>(null)
  const shown = pic !== null && pic !== broken
  const look = { width: size, height: size, fontSize: size * 0.42, '--hue': hueOf(who || name) }
  if (!shown) {
    return (
      <span aria-hidden="true" className={styles.face} style={look}>
        {signOf(name)}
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
