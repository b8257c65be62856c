import { useEffect, useRef } from 'react'
import { MARK_HZ, SPACE_HZ } from './modem/speak.ts'
import styles from './radio.module.css'

const WIDTH = 320
const HEIGHT = 120
const TOP_HZ = 3200
const COLUMN = 2
const EVERY_MS = 40

const rowOf = (hz: number) => Math.round(HEIGHT * (1 - hz / TOP_HZ))

/** Draws only the lines of the two tones, for the time before the radio is first used. */
function drawRest(pen: CanvasRenderingContext2D) {
  pen.fillStyle = 'rgb(255 220 160 / 0.16)'
  for (const hz of [MARK_HZ, SPACE_HZ]) for (let x = 0; x < WIDTH; x += 8) pen.fillRect(x, rowOf(hz), 3, 1)
}

/** Moves the picture to the left, and draws the sound of this moment at its right edge, with high tones at the top. */
function drawColumn(pen: CanvasRenderingContext2D, column: ImageData, heights: Uint8Array, sampleRate: number) {
  pen.drawImage(pen.canvas, -COLUMN, 0)
  const dots = column.data
  for (let y = 0; y < HEIGHT; y++) {
    const hz = TOP_HZ * (1 - y / HEIGHT)
    const z = (heights[Math.min(heights.length - 1, Math.round((hz / (sampleRate / 2)) * heights.length))] ?? 0) / 255
    for (let x = 0; x < COLUMN; x++) {
      const i = 4 * (y * COLUMN + x)
      dots[i] = 255 * Math.min(1, 1.6 * z)
      dots[i + 1] = 170 * z
      dots[i + 2] = 40 + 60 * (1 - z)
      dots[i + 3] = 255
    }
  }
  pen.putImageData(column, WIDTH - COLUMN, 0)
  pen.fillStyle = 'rgb(255 220 160 / 0.35)'
  for (const hz of [MARK_HZ, SPACE_HZ]) pen.fillRect(WIDTH - COLUMN, rowOf(hz), COLUMN, 1)
}

/** What the radio hears and plays, as a moving picture, with the volume next to it. */
export function Waterfall({ scope }: { scope: AnalyserNode | null }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const level = useRef<HTMLElement>(null)
  useEffect(() => {
    const pen = canvas.current?.getContext('2d')
    if (!pen) return
    if (!scope) return drawRest(pen)
    const heights = new Uint8Array(scope.frequencyBinCount)
    const wave = new Float32Array(scope.fftSize)
    const column = pen.createImageData(COLUMN, HEIGHT)
    let last = 0
    const draw = (time: number) => {
      frame = requestAnimationFrame(draw)
      if (time - last < EVERY_MS) return
      last = time
      scope.getByteFrequencyData(heights)
      scope.getFloatTimeDomainData(wave)
      drawColumn(pen, column, heights, scope.context.sampleRate)
      let sum = 0
      for (const sample of wave) sum += sample * sample
      if (level.current) level.current.style.height = `${Math.min(100, 320 * Math.sqrt(sum / wave.length))}%`
    }
    let frame = requestAnimationFrame(draw)
    return () => cancelAnimationFrame(frame)
  }, [scope])
  return (
    <div className={styles.scope}>
      <canvas ref={canvas} width={WIDTH} height={HEIGHT} role="img" aria-label="What the radio hears, as a waterfall" />
      <i className={styles.level} role="img" aria-label="Signal">
        <b ref={level} />
      </i>
    </div>
  )
}
