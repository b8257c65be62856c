// Draws the pictures that make.ts asks for.
import { answer } from '../solid/pool.ts'
import { GROUNDS, groundTile } from './above/ground.ts'
import { drawn } from './drawing.ts'
import { PICTURES } from './pictures.ts'

answer((name) => {
  if (name in GROUNDS) return groundTile(name)
  const drawing = PICTURES[name]
  if (!drawing) throw new Error(`There is no picture "${name}".`)
  return drawn(drawing)
})
