import { useState } from 'react'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from './directory.module.css'

interface AppPictureProps {
  picture: string | null | undefined
  /** An emoji or another sign to show if there is no picture, or if the picture doesn't load. */
  icon: string
  size?: number
}

/** An app's picture, or its icon. */
export function AppPicture({ picture, icon, size = 36 }: AppPictureProps) {
  const [broken, setBroken] = useState<string | null>(null)
  const look = { width: size, height: size, fontSize: size * 0.6 }
  if (!picture || !/^https:\/\//i.test(picture) || picture === broken)
    return (
      <span aria-hidden="true" className={styles.glyph} style={look}>
        {icon}
      </span>
    )
  return (
    <StrangersPicture
      className={styles.glyph}
      style={look}
      src={picture}
      alt=""
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setBroken(picture)}
    />
  )
}
