// The ski game's trail map: a mountain with flags that show how far the best skiers came.
import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { type Flag, type MountainSkier, rankedSkiers } from './mountain.ts'
import { paintMountain } from './paint-mountain.ts'

interface SkiMountainProps {
  readonly skiers: readonly MountainSkier[]
  /** The user's address. */
  readonly me?: string
  /** Called when a flag is pressed, with its skier. */
  readonly onPick?: (skier: MountainSkier) => void
  /** In pixels of the page. */
  readonly height?: number
  readonly className?: string
}

const LEAST_WIDTH = 160
const MEDALS = ['gold', 'silver', 'bronze']
const REACH = 8

/** Where to press a flag. */
const clothMiddleOf = ({ x, row }: Flag) => ({ x: x + 2, y: row - 4 })

export function SkiMountain({ skiers, me, onPick, height = 150, className }: SkiMountainProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const flags = useRef<readonly Flag[]>([])
  const [width, setWidth] = useState(300)

  useEffect(() => {
    const box = canvas.current?.parentElement
    if (!box) return
    const measure = new ResizeObserver(() => setWidth(Math.max(LEAST_WIDTH, box.clientWidth)))
    measure.observe(box)
    return () => measure.disconnect()
  }, [])

  const wide = Math.floor(width / 2)
  const high = Math.floor(height / 2)
  const ranked = rankedSkiers(skiers).slice(0, MEDALS.length)
  useEffect(() => {
    const element = canvas.current
    if (!element) return
    element.width = wide
    element.height = high
    flags.current = paintMountain(element, skiers, me)
    element.dataset.flags = String(flags.current.length)
    const spots = flags.current.slice(0, 12).map(clothMiddleOf)
    element.dataset.spots = spots.map(({ x, y }) => `${2 * x},${2 * y}`).join(' ')
    const top = rankedSkiers(skiers).slice(0, MEDALS.length)
    element.dataset.top = top.map(({ who, best }) => `${who}:${best}`).join('|')
  }, [skiers, me, wide, high])

  const pick = ({ clientX, clientY, currentTarget }: MouseEvent<HTMLCanvasElement>) => {
    const box = currentTarget.getBoundingClientRect()
    const at = { x: ((clientX - box.left) / box.width) * wide, y: ((clientY - box.top) / box.height) * high }
    const away = (flag: Flag) => Math.hypot(clothMiddleOf(flag).x - at.x, clothMiddleOf(flag).y - at.y)
    const [nearest] = [...flags.current].sort((a, b) => away(a) - away(b))
    if (nearest && away(nearest) < REACH) onPick?.(nearest.skier)
  }

  const furthest = ranked.map(({ who, best }, place) => `${MEDALS[place]}, ${who}, district ${groupDigits(best)}`)
  const said = furthest.length > 0 ? `The furthest: ${furthest.join('; ')}` : 'Nobody has skied yet'
  return (
    <canvas
      ref={canvas}
      role="img"
      aria-label={`Velmora Downhill's trail map. ${said}.`}
      className={className}
      style={{
        display: 'block',
        width: 2 * wide,
        height: 2 * high,
        imageRendering: 'pixelated',
        cursor: onPick && 'pointer',
      }}
      onClick={onPick && pick}
    />
  )
}
