import { type ReactNode, useState } from 'react'
import { useTamePicture } from '#ui/pictures/use-tame-picture.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { Tint } from '../tint/egg.ts'
import { tintModelGlow } from '../tint/model-glow.ts'
import { tintedPictureUrl } from '../tint/tinted-picture.ts'
import { loadModelViewer } from './load-model-viewer.ts'
import { ModelView } from './model-view.tsx'
import styles from './stage.module.css'
import { useModel } from './use-model.ts'

interface ModelStageProps {
  /** The addresses of the model, in the order in which to try them. */
  urls: readonly string[]
  /** The piece's name. */
  name: string
  /**
   * The address of the picture that is shown while the viewer opens the model; by default, the first of `posterUrls`.
   * With a `glow`, a recoloured picture from `posterUrls` is shown instead.
   */
  poster?: string
  posterUrls?: readonly string[]
  /** What to show if the model can't be loaded. */
  fallback: ReactNode
  glow?: Tint | null
  /** A class for the box. Without one, the box is as high as on a piece's page. */
  stage?: string
  hint?: string
}

/** A piece's 3D model, which turns by itself and can be turned. */
export function ModelStage(props: ModelStageProps) {
  const { urls, name, poster, posterUrls = [], fallback, glow, stage = styles.stage, hint } = props
  const model = useModel(urls)
  const [broken, setBroken] = useState<string | null>(null)
  const tinted = useRead(glow ? { posterUrls, glow } : null, (asked) => tintedPictureUrl(asked.posterUrls, asked.glow))
  const shownPoster = useTamePicture(glow ? undefined : (poster ?? posterUrls[0]))
  const viewer = useRead(model.status === 'ok' ? 'viewer' : null, () => loadModelViewer().then(() => true))

  if (model.status === 'checking' || (model.status === 'ok' && viewer.state === 'loading')) {
    return (
      <div className={stage}>
        <Spinner label="Fetching the model…" />
      </div>
    )
  }
  const note =
    model.status === 'unavailable' ? model.note : broken === model.src ? 'The model could not be read.' : viewer.error
  if (model.status === 'unavailable' || note) {
    return (
      <div className={styles.instead}>
        {fallback}
        {note && <small>{note}</small>}
      </div>
    )
  }
  return (
    <div className={styles.shown}>
      <div className={stage}>
        <ModelView
          src={model.src}
          alt={name}
          poster={glow ? tinted.data : shownPoster}
          settings={{ 'shadow-intensity': '1' }}
          onLoaded={(element) => glow && tintModelGlow(element, glow).catch(() => {})}
          onBroken={() => setBroken(model.src)}
        />
      </div>
      {hint && <small>{hint}</small>}
    </div>
  )
}
