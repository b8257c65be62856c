import { create } from 'qrcode'
import { useMemo } from 'react'
import styles from './qr-address-card.module.css'

const CELL = 6
const MARGIN = 3 * CELL

/** A text as a QR code, sharp at every size. */
export function QrCode({ text, label }: { text: string; label: string }) {
  const { path, side } = useMemo(() => draw(text), [text])
  return (
    <svg
      role="img"
      aria-label={label}
      shapeRendering="crispEdges"
      viewBox={`0 0 ${side} ${side}`}
      className={styles.code}
    >
      <path d={path} />
    </svg>
  )
}

function draw(text: string): { path: string; side: number } {
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules
  let path = ''
  data.forEach((dark, i) => {
    if (!dark) return
    path += `M${MARGIN + (i % size) * CELL} ${MARGIN + Math.floor(i / size) * CELL}h${CELL}v${CELL}h-${CELL}z`
  })
  return { path, side: size * CELL + 2 * MARGIN }
}
