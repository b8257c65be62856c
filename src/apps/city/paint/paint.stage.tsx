// ?show=Painted&era=0..3 shows the painted version of every picture of an era. The city uses these until its picture
// sheets arrive, and where the sheets lack a picture.
import { useEffect, useRef } from 'react'
import { SPRITES } from '../../../../art/city/names.ts'
import { drawSprite } from '../map/sprites/sprite.ts'
import { paintedSprite } from './painted-sprite.ts'

const era = new URLSearchParams(location.search).get('era') ?? '2'
const WIDE = 1260

/** The names and sizes of this era's pictures, and of those that belong to no era. */
const names = () => {
  const tiles = [...SPRITES.keys()].filter((name) => {
    const built = /-e(\d)|^people-(\d)/.exec(name)
    return (!built || (built[1] ?? built[2]) === era) && !/^c-/.test(name)
  })
  const kinds = new Map([...SPRITES].flatMap(([name, size]) => (/^c-/.test(name) ? [[name.split('-')[1], size]] : [])))
  return [
    ...tiles.map((name) => ({ name, size: SPRITES.get(name) ?? [1, 1] })),
    ...[...kinds].map(([kind, size]) => ({ name: `c-${kind}-e${era}`, size })),
  ]
}

export function Painted() {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const pen = canvas.current?.getContext('2d')
    if (!pen) return
    pen.fillStyle = '#7fa650'
    pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height)
    let x = 4
    let y = 4
    let row = 0
    const sprites = names().map(({ name, size: [w = 1, h = 1] }) => paintedSprite(name, w, h))
    for (const sprite of sprites.sort((a, b) => a.h - b.h)) {
      if (x + sprite.w > WIDE) [x, y, row] = [4, y + row + 6, 0]
      drawSprite(pen, sprite, x, y)
      x += sprite.w + 6
      row = Math.max(row, sprite.h)
    }
  }, [])
  return <canvas ref={canvas} width={WIDE} height={2200} aria-label="Painted pictures" />
}
