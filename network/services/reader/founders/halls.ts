// What hangs in the halls, and what does not until a founder has looked.
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { hallsWorks, type PictureCase } from '../apps/halls.ts'

const RULINGS = { up: 'up', down: 'down', clear: null } as const
/**
 * Looks at own keys only, so that inherited names such as "toString" do not pass as rulings.
 */
const isRuling = (value: unknown): value is keyof typeof RULINGS => Object.hasOwn(RULINGS, String(value))

const clean = { porn: 0.01, sexy: 0.02, hentai: 0.04 }

export function hallsLook(world: World) {
  const { posts, memes } = hallsWorks(world)
  const pictures = [...posts, ...memes].filter(({ picture }) => picture)
  const cases = [...world.apps.halls.cases]
  // Counts all cases with that ruling, including those that nobody has reported.
  const ruled = (way: PictureCase['ruling']) => cases.filter(([, { ruling }]) => ruling === way).length
  const reported = cases.filter(([, { whys }]) => whys.length > 0)
  return {
    status: {
      ready: true,
      checked: pictures.length,
      ok: pictures.length,
      held: 0,
      unread: 0,
      waiting: 0,
      reported: reported.length,
      up: ruled('up'),
      down: ruled('down'),
    },
    reported: reported.map(([ref, { title, whys, lastReport, ruling }]) => ({
      ref,
      title,
      ruling,
      whys,
      lastReport,
      reports: whys.length,
      scores: clean,
      verdict: 'ok',
    })),
    held: [],
  }
}

export function ruleOn(world: World, ref: unknown, ruling: unknown) {
  const { cases } = world.apps.halls
  const known = typeof ref === 'string' ? cases.get(ref) : undefined
  if (!known || !isRuling(ruling)) throw new Refused(404, { error: 'There is no such picture.' })
  // "clear" stores null, which takes an earlier ruling back. The reports are copied along, so a
  // picture that has been ruled on stays in the reported list of `hallsLook`, with its new ruling.
  cases.set(String(ref), { ...known, ruling: RULINGS[ruling] })
  return {}
}
