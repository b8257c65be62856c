const BOX = { width: 226, height: 34, pad: 2 }

/** The points of a line that shows these prices, in a drawing of 230 × 38; "" for fewer than two prices. */
export function sparkPoints(values: readonly number[]): string {
  if (values.length < 2) return ''
  const low = Math.min(...values)
  const span = Math.max(...values) - low || 1
  const place = (value: number, at: number): string => {
    const x = BOX.pad + (at / (values.length - 1)) * BOX.width
    const y = BOX.pad + BOX.height - ((value - low) / span) * BOX.height
    return `${x.toFixed(1)},${y.toFixed(1)}`
  }
  return values.map(place).join(' ')
}
