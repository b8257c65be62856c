import { useEffect, useState } from 'react'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { buildCardModel } from '#pieces/models/card-model.ts'
import { loadModelViewer } from '#pieces/viewers/load-model-viewer.ts'
import { ModelView } from '#pieces/viewers/model-view.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { cardSide, cardSize } from './card-photo.ts'
import styles from './cards.module.css'

/** The colour of the card's edge: first for a graded card in its plastic case, then for a bare card. */
const [SLAB, PAPER] = [
  [0.8, 0.84, 0.9],
  [0.93, 0.92, 0.9],
] as const

const SETTINGS = { exposure: '1', 'shadow-intensity': '1.1', 'shadow-softness': '0.9' }

interface CardModelViewProps {
  /** `front` and `back` are the addresses of the card's two photos. */
  front: string
  back: string
  graded: boolean
  name: string
}

type Shown = { src: string } | { error: string }

/** A trading card that can be turned over, made from its two photos. */
export function CardModelView({ front, back, graded, name }: CardModelViewProps) {
  const [shown, show] = useState<Shown | null>(null)
  useEffect(() => {
    let isWanted = true
    let src = ''
    const build = async () => {
      const [frontSide, backSide] = await Promise.all([cardSide(front), cardSide(back)])
      await loadModelViewer()
      if (!isWanted) return
      const edgeColour = graded ? SLAB : PAPER
      src = buildCardModel({
        frontImage: frontSide.image,
        backImage: backSide.image,
        ...cardSize(frontSide),
        edgeColour,
      })
      show({ src })
    }
    build().catch((error) => isWanted && show({ error: messageOf(error) }))
    return () => {
      isWanted = false
      if (src) URL.revokeObjectURL(src)
      show(null)
    }
  }, [front, back, graded])
  return (
    <div className={styles.stage}>
      {!shown && <Spinner label="Building the card…" />}
      {shown && 'error' in shown && <Notice>{plainErrorText(shown.error)}</Notice>}
      {shown && 'src' in shown && <ModelView src={shown.src} alt={name} settings={SETTINGS} />}
    </div>
  )
}
