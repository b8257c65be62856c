import { useState } from 'react'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import styles from './coin-mark.module.css'

interface CoinMarkProps {
  /** The coin's picture; its letter stands in while there is none. */
  src?: string | null
  letter: string
  size?: number
}

/** A coin's round mark, beside a name that says what it is. */
export function CoinMark({ src, letter, size = 28 }: CoinMarkProps) {
  const [broken, setBroken] = useState<string>()
  const [first = '?'] = letter
  return (
    <span className={styles.mark} style={{ width: size, height: size, fontSize: size * 0.46 }} aria-hidden="true">
      {src && src !== broken ? <StrangersPicture src={src} alt="" onError={() => setBroken(src)} /> : first}
    </span>
  )
}
