// The 3D viewer as a component, with the settings that all models share.
import type { ModelViewerElement } from '@google/model-viewer'
import { type DetailedHTMLProps, type HTMLAttributes, type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { wantsLessMotion } from '#ui/less-motion.ts'

declare module 'react' {
  namespace JSX {
    interface IntrinsicElements {
      // Only attributes without a "-" have to be declared here.
      'model-viewer': DetailedHTMLProps<HTMLAttributes<ModelViewerElement>, ModelViewerElement> & {
        src: string
        alt: string
        poster: string | undefined
      }
    }
  }
}

interface ModelViewProps {
  src: string
  /** What the model shows, for people who can't see it. */
  alt: string
  className?: string
  poster?: string
  /** Whether the model turns by itself. It never does for users who want less motion. */
  turning?: boolean
  /** More of the element's attributes. */
  settings?: Readonly<Record<string, string>>
  /** Called when a model has loaded; immediately if it already has. */
  onLoaded?: (viewer: ModelViewerElement) => void
  /** Called if the model could not be read, or if the browser stops drawing in 3D. */
  onBroken?: () => void
  /** Shown until the model has loaded; put it in the slot "poster". */
  children?: ReactNode
}

export function ModelView({ src, alt, className, poster, turning = true, settings, children, ...on }: ModelViewProps) {
  const [viewer, setViewer] = useState<ModelViewerElement | null>(null)
  const loaded = useEffectEvent(() => viewer && on.onLoaded?.(viewer))
  const broken = useEffectEvent(() => on.onBroken?.())

  // biome-ignore lint/correctness/useExhaustiveDependencies: each model is told of once.
  useEffect(() => {
    if (!viewer) return
    const wanted = new AbortController()
    if (viewer.loaded) loaded()
    else viewer.addEventListener('load', () => loaded(), { signal: wanted.signal })
    viewer.addEventListener('error', () => broken(), { signal: wanted.signal })
    return () => wanted.abort()
  }, [viewer, src])

  return (
    <model-viewer
      ref={setViewer}
      className={className}
      src={src}
      alt={alt}
      poster={poster}
      camera-controls=""
      auto-rotate={turning && !wantsLessMotion() ? '' : undefined}
      rotation-per-second="14deg"
      touch-action="pan-y"
      environment-image="neutral"
      interaction-prompt="none"
      {...settings}
    >
      {/* An empty element in place of the viewer's progress bar: models come from memory, so there is no progress to
          show. */}
      <span slot="progress-bar" />
      {children}
    </model-viewer>
  )
}
