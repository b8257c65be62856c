// The shared canvas with a small picture on it; ?at=brush picks the brush.
import { AppStage } from '../../../test/app-stage.tsx'
import Paint from './paint.tsx'

const SUNSET = ['#2d1b5e', '#5a2d82', '#a0408f', '#e0586a', '#ff8f4f', '#ffc46b']

/** A sky in bands that blend into each other in a pattern of dots, above a sea. */
const pixels = Array.from({ length: 120 * 90 }, (_, i) => {
  const x = i % 120
  const y = Math.floor(i / 120)
  const band = y < 62 ? y / 11 + ((x * 7 + y * 3) % 8) / 12 : 1.4 - ((x + 2 * y) % 9 === 0 ? 1 : 0)
  const isSun = Math.hypot(x - 74, y - 60) < 15 && y < 62
  return [x, y, isSun ? '#fff1b8' : SUNSET[Math.min(5, Math.floor(band))], 1 + (x % 3)]
})

export const SharedCanvas = () => (
  <AppStage
    answers={{ '/api/paint': { bounds: { minX: -8, maxX: 150, minY: -8, maxY: 110 }, pixels, payTo: '1House' } }}
    ways={{ brush: ['Brush'] }}
    app={() => <Paint />}
  />
)
