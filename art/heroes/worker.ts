// Draws the hero's frames that make.ts asks for.
import { Model } from '../solid/model.ts'
import { WORLD } from '../solid/place.ts'
import { answer } from '../solid/pool.ts'
import { draw } from '../solid/render.ts'
import { hero } from './hero.ts'
import { PALETTE } from './palette.ts'
import { POSES } from './poses.ts'
import { VIEW } from './view.ts'

/** How far he looks to the viewer's right. */
const TURN = 38

answer((name) => {
  const pose = POSES[name]
  if (!pose) throw new Error(`The hero has no frame "${name}".`)
  const { spin = 0 } = pose
  const model = new Model()
  // The further he has fallen, the more he is seen from above.
  hero(model, WORLD.turn(4 + spin * 0.36).turn(0, TURN + spin), pose)
  return draw(model, VIEW, PALETTE)
})
