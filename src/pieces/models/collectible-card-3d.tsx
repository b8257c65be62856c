import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { ReadView } from '#ui/read-view.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { CardFace } from '../cards/face.ts'
import { CARD_BACK_MARK, MARK_VIEW_BOX } from '../cards/mark.ts'
import { loadModelViewer } from '../viewers/load-model-viewer.ts'
import { ModelView } from '../viewers/model-view.tsx'
import styles from '../viewers/stage.module.css'

const AUTO_TURN_MS = 9_000
/** A viewer that never says it has loaded stops, too. */
const SILENT_MS = 20_000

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
  /** The back's mark; the product's by default. */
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
            {face.imageUrl && <img slot="poster" src={face.imageUrl} alt="" className={styles.meanwhile} />}
          </ModelView>
        ) : (
          <Spinner label="Drawing the card…" />
        )}
      </div>
      <small>Drag to turn the card · scroll to zoom</small>
    </div>
  )
}

/** Each new model turns until some seconds after it has loaded. */
function useAutoTurn(model: string | undefined): { turning: boolean; loaded: () => void } {
  const [still, setStill] = useState<string | null>(null)
  const countdown = useRef(() => {})
  const countDown = () => {
    countdown.current()
    countdown.current = later(AUTO_TURN_MS, () => setStill(model ?? null))
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: one round for each model.
  useEffect(() => {
    if (!model) return
    const cancel = later(SILENT_MS, countDown)
    return () => {
      cancel()
      countdown.current()
    }
  }, [model])
  return { turning: still !== model, loaded: countDown }
}
