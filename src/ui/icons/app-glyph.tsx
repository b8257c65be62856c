import { useState } from 'react'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import styles from './app-glyph.module.css'
import { AppIcon, hasAppIcon } from './app-icon.tsx'

const PICTURE = 'img:'

/** What has to be known of an app to show its icon. */
export interface Drawn {
  readonly id: string
  readonly name: string
  readonly glyph: string
}

/**
 * Shows an app's icon: its own picture, our drawing of it, or a character. The element around it sets the size with
 * `--glyph`.
 */
export function AppGlyph({ entry: { id, name, glyph } }: { entry: Drawn }) {
  if (glyph.startsWith(PICTURE)) return <Picture key={glyph} src={glyph.slice(PICTURE.length)} name={name} />
  if (hasAppIcon(id)) return <AppIcon id={id} className={styles.drawing} />
  return (
    <span aria-hidden="true" className={styles.sign}>
      {glyph}
    </span>
  )
}

function Picture({ src, name }: { src: string; name: string }) {
  const [failed, setFailed] = useState(false)
  if (failed)
    return (
      <span aria-hidden="true" className={styles.sign}>
        {(name[0] ?? '?').toUpperCase()}
      </span>
    )
  return (
    <StrangersPicture src={src} alt="" draggable={false} className={styles.picture} onError={() => setFailed(true)} />
  )
}
