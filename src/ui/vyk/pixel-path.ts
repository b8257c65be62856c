/** An SVG path with one square for each pixel that `isFilled` accepts. `left` and `top` move the whole drawing. */
export const pixelPath = (rows: readonly string[], isFilled: (pixel: string) => boolean, left = 0, top = 0): string =>
  rows
    .flatMap((row, y) => [...row].map((pixel, x) => (isFilled(pixel) ? `M${x + left} ${y + top}h1v1h-1z` : '')))
    .join('')
