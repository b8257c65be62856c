import { useState } from 'react'
import { Icon } from '#ui/icon.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from './memes.module.css'

/** A picture that the user is about to send or to add to the library, or a sign if it cannot be shown. */
export function StagedPicture({ src }: { src: string | null }) {
  const [broken, setBroken] = useState<string | null>(null)
  if (!src || src === broken) {
    return (
      <span className={styles.missing}>
        <Icon name="picture" />
      </span>
    )
  }
  return <StrangersPicture src={src} alt="" referrerPolicy="no-referrer" onError={() => setBroken(src)} />
}
