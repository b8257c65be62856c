import { SPRITE_ATLAS } from '#games/pixels/atlas.ts'
import type { Maze } from '../layout/types.ts'
import type { MazeProp } from '../world.ts'

const TALL = { barrel: 2.6, crate: 3 }
/** The radius of a barrel or a crate, as a share of its picture's width. */
const BODY = 0.48

/** Returns the maze's barrels and crates, undamaged, by cell key. */
export const propsOf = ({ props }: Maze): Map<number, MazeProp> =>
  new Map(
    [...props].map(([key, prop]) => {
      const { w = 1, h = 1 } = SPRITE_ATLAS[prop.kind] ?? {}
      const tall = TALL[prop.kind]
      return [key, { ...prop, tall, r: ((tall * w) / h) * BODY, hits: 0, gone: false }]
    }),
  )
