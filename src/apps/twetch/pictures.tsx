import type { ReactNode } from 'react'
import type { Tint } from '#pieces/tint/egg.ts'
import { useTintedImageUrls } from '#pieces/tint/use-tinted.ts'
import { ModelStage } from '#pieces/viewers/model-stage.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { Spinner } from '#ui/spinner.tsx'
import styles from './twetch.module.css'

interface DerevPictureProps {
  urls: readonly string[]
  alt: string
  /** Shows the whole picture, however wide it is. */
  contain?: boolean
  glow?: Tint | null
  children?: ReactNode
}

/** A collectible's picture, or a sign if there is none. Shows a spinner while the picture is being recoloured. */
export function DerevPicture({ urls, alt, contain, glow, children }: DerevPictureProps) {
  const tinted = useTintedImageUrls(urls, glow)
  return (
    <span className={contain ? `${styles.picture} ${styles.whole}` : styles.picture}>
      {tinted.waiting ? (
        <Spinner />
      ) : (
        <FallbackPicture urls={tinted.urls} alt={alt}>
          <span aria-hidden="true">◆</span>
        </FallbackPicture>
      )}
      {children}
    </span>
  )
}

/** Marks the picture of a piece that has a 3D model. */
export const Solid = ({ modelUrls }: { modelUrls: readonly string[] }) =>
  modelUrls.length > 0 && (
    <span className={styles.solid} title="A 3D Derev: open it to turn it">
      <Badge>3D</Badge>
    </span>
  )

interface LargeViewProps {
  name: string
  pictureUrls: readonly string[]
  modelUrls: readonly string[]
  glow: Tint | null
}

/** A large view of a collectible, in 3D if possible. */
export function LargeView({ name, pictureUrls, modelUrls, glow }: LargeViewProps) {
  const picture = <DerevPicture contain urls={pictureUrls} alt={name} glow={glow} />
  if (modelUrls.length === 0) return picture
  return (
    <ModelStage
      urls={modelUrls}
      name={name}
      posterUrls={pictureUrls}
      glow={glow}
      hint="Drag to turn it · pinch or scroll to zoom"
      fallback={picture}
    />
  )
}

interface Trait {
  name: string
  value: string
  share?: string | null
}

export const Traits = ({ traits }: { traits: readonly Trait[] }) =>
  traits.length > 0 && (
    <ul aria-label="Traits" className={styles.traits}>
      {traits.map(({ name, value, share }) => (
        <li key={`${name} ${value}`}>
          <small>{name}</small>
          <b>{value}</b> {share && <em>{share}</em>}
        </li>
      ))}
    </ul>
  )
