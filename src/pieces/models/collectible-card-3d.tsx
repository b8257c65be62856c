import type { ModelViewerElement } from '@google/model-viewer'
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { CardFace } from '../cards/face.ts'
import { CARD_BACK_MARK, MARK_VIEW_BOX } from '../cards/mark.ts'
import { isPixelArt } from '../pictures/pixel-art.ts'
import { loadModelViewer } from '../viewers/load-model-viewer.ts'
import { ModelView } from '../viewers/model-view.tsx'
import styles from '../viewers/stage.module.css'

const AUTO_TURN_MS = 9_000
/**
 * The card stops turning some time after its model has loaded. If the viewer never says that the model has loaded, that
 * time starts after this many milliseconds.
 */
const SILENT_MS = 20_000
const TURN_TO_FRONT_MS = 1_400

const CAMERA = {
  exposure: '1',
  'shadow-intensity': '1.1',
  'shadow-softness': '0.9',
  'camera-orbit': '-22deg 82deg 8.7m',
  'min-camera-orbit': '-Infinity 0deg 4.5m',
  'max-camera-orbit': 'Infinity 180deg 12m',
  'field-of-view': '26deg',
  'camera-target': '0m 0m 0m',
}

interface CollectibleCard3DProps {
  face: CardFace
  /** The logo on the back. By default, it is the product's own. */
  markSvg?: string
  markViewBox?: string
}

/** A collectible as a trading card, or as a coin, that turns by itself for a while and can be turned and zoomed. */
export function CollectibleCard3D({
  face,
  markSvg = CARD_BACK_MARK,
  markViewBox = MARK_VIEW_BOX,
}: CollectibleCard3DProps) {
  const mark = { svg: markSvg, viewBox: markViewBox }
  const model = useRead({ face, mark }, async (asked, signal) => {
    const [{ buildCard }] = await Promise.all([import('./build-card.ts'), loadModelViewer()])
    signal.throwIfAborted()
    return buildCard(asked.face, asked.mark, signal)
  })
  const { turning, loaded } = useAutoTurn(model.data)

  if (model.state === 'failed') {
    return (
      <ReadView read={model} empty={null}>
        {() => null}
      </ReadView>
    )
  }
  return (
    <div className={styles.shown}>
      <div className={styles.stage}>
        {model.data ? (
          <ModelView src={model.data} alt={face.name} turning={turning} settings={CAMERA} onLoaded={loaded}>
            {face.imageUrl && <Meanwhile slot="poster" url={face.imageUrl} />}
          </ModelView>
        ) : (
          <>
            {/* Show the picture while the model is being built. */}
            {face.imageUrl && <Meanwhile url={face.imageUrl} />}
            <Spinner label="Drawing the card…" />
          </>
        )}
      </div>
      <small>Drag to turn the card · scroll to zoom</small>
    </div>
  )
}

/** Shows the collectible's picture until the 3D model is ready. Pixel art stays sharp. */
const Meanwhile = ({ url, slot }: { url: string; slot?: string }) => (
  <StrangersPicture
    slot={slot}
    src={url}
    alt=""
    className={styles.meanwhile}
    onLoad={({ currentTarget: image }) => {
      if (isPixelArt(image)) image.style.imageRendering = 'pixelated'
    }}
  />
)

/**
 * Each new model turns until some seconds after it has loaded. Then it comes to rest with its face in front, unless
 * somebody has turned it by hand.
 */
function useAutoTurn(model: string | undefined): { turning: boolean; loaded: (viewer: ModelViewerElement) => void } {
  const [still, setStill] = useState<string | null>(null)
  const end = useRef(() => {})
  /** null until the model has loaded, and after somebody has turned it by hand: then it stays as they left it. */
  const untouched = useRef<ModelViewerElement | null>(null)
  const countDown = () => {
    end.current()
    end.current = later(AUTO_TURN_MS, () => {
      setStill(model ?? null)
      if (untouched.current) end.current = faceFront(untouched.current)
    })
  }
  const loaded = (viewer: ModelViewerElement) => {
    untouched.current = viewer
    viewer.addEventListener('pointerdown', () => (untouched.current = null), { once: true })
    countDown()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: one round for each model.
  useEffect(() => {
    if (!model) return
    const cancel = later(SILENT_MS, countDown)
    return () => {
      cancel()
      end.current()
    }
  }, [model])
  return { turning: still !== model, loaded }
}

/** Turns a model back to where it began, by the shorter way. The returned function stops it. */
function faceFront(viewer: ModelViewerElement): () => void {
  const round = 2 * Math.PI
  const from = viewer.turntableRotation
  const way = Math.round(from / round) * round - from
  if (way === 0) return () => {}
  const began = performance.now()
  const step = (now: number) => {
    const part = Math.min(1, Math.max(0, now - began) / TURN_TO_FRONT_MS)
    viewer.resetTurntableRotation(from + way * part * part * (3 - 2 * part))
    if (part < 1) frame = requestAnimationFrame(step)
  }
  let frame = requestAnimationFrame(step)
  return () => cancelAnimationFrame(frame)
}
