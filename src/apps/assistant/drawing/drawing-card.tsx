import { assistant } from '../core/assistant.ts'
import { type Drawing, svgDataUrl } from '../core/drawings.ts'
import styles from './drawing.module.css'
import { DRAWING_LABELS } from './labels.ts'

interface DrawingCardProps {
  drawing: Drawing
  /** The drawing's place among those of the conversation; null while the drawing is not finished. */
  at: number | null
  convo: string
  /** Whether the drawing is open in the panel. */
  isLooked: boolean
}

/** A drawing in its answer. Once it is finished, a press opens it in the panel. */
export function DrawingCard({ drawing, at, convo, isLooked }: DrawingCardProps) {
  const label = DRAWING_LABELS[drawing.kind]
  if (at === null)
    return <p className={styles.card}>{`${label}, being ${drawing.kind === 'blender' ? 'written' : 'drawn'}…`}</p>
  return (
    <button
      type="button"
      className={styles.card}
      aria-pressed={isLooked}
      title={`Open this ${label.toLowerCase()} in the panel`}
      onClick={() => assistant.look({ convo, at })}
    >
      {drawing.kind === 'svg' ? (
        <img src={svgDataUrl(drawing.code)} alt="" />
      ) : (
        <i aria-hidden="true">{drawing.kind === 'html' ? '</>' : 'py'}</i>
      )}
      <b>{label}</b>
      <span>Open</span>
    </button>
  )
}
