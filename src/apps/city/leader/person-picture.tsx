import { useState } from 'react'
import { pictureUrlOf } from '#people/pictures/references.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { CityIcon } from '../icons/city-icon.tsx'
import styles from './leader.module.css'

interface PersonPictureProps {
  /** The reference of the person's picture; null if there is none. */
  picture: string | null
  /** In pixels. */
  size: number
  title?: string
}

/** Somebody's picture, or the sign for people if there is none or it does not load. */
export function PersonPicture({ picture, size, title }: PersonPictureProps) {
  const [broken, setBroken] = useState<string | null>(null)
  const url = pictureUrlOf(picture)
  const isShown = url !== null && url !== broken
  return (
    <span className={styles.picture} style={{ width: size, height: size }} title={title}>
      {isShown ? (
        <StrangersPicture
          src={url}
          alt=""
          width={size}
          height={size}
          draggable={false}
          onError={() => setBroken(url)}
        />
      ) : (
        <CityIcon name="people" size={Math.round(0.6 * size)} />
      )}
    </span>
  )
}
