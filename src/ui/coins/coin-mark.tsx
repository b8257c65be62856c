import { useState } from 'react'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import styles from './coin-mark.module.css'

interface CoinMarkProps {
  /** The coin's picture. If there is none, or it doesn't load, the first letter of `letter` is shown. */
  src?: string | null
  letter: string
  size?: number
}

/** A coin's round picture or letter. Screen readers skip it, so write the coin's name beside it. */
export function CoinMark({ src, letter, size = 28 }: CoinMarkProps) {
  const [broken, setBroken] = useState<string>()
  const [first = '?'] = letter
  return (
    <span className={styles.mark} style={{ width: size, height: size, fontSize: size * 0.46 }} aria-hidden="true">
      {src && src !== broken ? <StrangersPicture src={src} alt="" onError={() => setBroken(src)} /> : first}
    </span>
  )
}
