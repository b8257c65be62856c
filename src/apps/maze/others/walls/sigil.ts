// Paints a sign that follows from a transaction's id. It is shown for a parcel of land without a message.
const SIZE = 128
const MIDDLE = SIZE / 2

/** Returns the sign's colour, and the ten corners of its closed line. */
export function sigilPoints(txid: string): { color: string; points: (readonly [x: number, y: number])[] } {
  const byte = (at: number) => Number.parseInt(txid.slice(2 * at, 2 * at + 2), 16) || 0
  const points = Array.from({ length: 10 }, (_, at) => {
    const turn = (byte(at) / 255) * 2 * Math.PI
    const far = 18 + (byte(at + 10) % 40)
    return [MIDDLE + Math.cos(turn) * far, MIDDLE + Math.sin(turn) * far] as const
  })
  return { color: `rgb(${180 + (byte(0) % 60)} ${150 + (byte(1) % 80)} ${200 + (byte(2) % 55)})`, points }
}

export function paintSigil(txid: string): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = SIZE
  const pen = canvas.getContext('2d')
  const { color, points } = sigilPoints(txid)
  if (!pen) return canvas
  pen.strokeStyle = color
  pen.lineWidth = 2.5
  pen.beginPath()
  for (const [x, y] of points) pen.lineTo(x, y)
  pen.closePath()
  pen.stroke()
  return canvas
}
