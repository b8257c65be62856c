// The ski game's back end: it hears of runs, ranks them and gives medals.
import { unixNow } from '#common/clock.ts'
import { count, flag, or, readAs, record } from '#common/shape.ts'
import { DISTRICT } from '#games/ski/course.ts'
import { inscribe } from '../../../assets.ts'
import { Refused, recordIn } from '../../../service.ts'
import { people } from '../people/directory.ts'
import { knownSigner } from '../signed.ts'
import type { AppService } from './apps.ts'

interface Skier {
  addr: string
  name?: string | null
  handle?: string | null
  number?: number | null
  best: number
  online?: boolean
  /** Where they were last seen. */
  last?: number
}

interface SkiDesk {
  /** People who are on the list without having sent a run. */
  readonly skiers: Skier[]
}

const RunShape = record({ startedAt: count, furthest: count, seconds: count, crashes: count, ended: or(flag, false) })

interface Run {
  readonly addr: string
  readonly furthest: number
  readonly ended: boolean
  readonly ranked: boolean
  readonly heardAt: number
}

/** The highest speed that is possible, in units a second. */
const FASTEST = 308
/**
 * An unfinished run counts as on the slope while its last report is less than this old; at exactly
 * 30 seconds it drops out.
 */
const ONLINE_SECONDS = 30
/**
 * The order is the ranking: place 1 takes index 0. The length also sets how many places win, and
 * each person's medal counts follow the same order.
 */
const MEDALS = ['Gold', 'Silver', 'Bronze']

const medalDrawing = (name: string, district: number): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 200"><rect width="300" height="200" fill="#e9e4d8"/><text x="20" y="110">${name}, district ${district}</text></svg>`

export const ski: AppService<SkiDesk> = {
  desk: () => ({ skiers: [] }),

  routes: (world, desk) => {
    /** By address and start. */
    const runs = new Map<string, Run>()
    // Answers to finished runs, under the same key as in `runs`. A repeated final report gets the
    // stored answer back, so it cannot earn a second medal.
    const ended = new Map<string, object>()
    const medals = new Map<string, number[]>()
    const nameOf = (addr: string, known = people(world)) => {
      const { name = null, handle = null, number = null } = known.get(addr) ?? {}
      return { addr, name, handle, number }
    }

    const onSlope = () => [...runs.values()].filter((run) => !run.ended && unixNow() - run.heardAt < ONLINE_SECONDS)

    function ranked(): Skier[] {
      const known = people(world)
      // The people of the desk go in first, and a finished, possible run replaces a row only when
      // it got strictly further. A run of 0 therefore never puts a newcomer on the list, and equal
      // results keep their order in the map, as the sort is stable.
      const best = new Map<string, Skier>(desk.skiers.map((skier) => [skier.addr, skier]))
      for (const run of runs.values())
        if (run.ended && run.ranked && run.furthest > (best.get(run.addr)?.best ?? 0))
          best.set(run.addr, { ...nameOf(run.addr, known), best: run.furthest })
      return [...best.values()].sort((a, b) => b.best - a.best)
    }

    /** Gives a medal to somebody who is among the first three, if they have come further than ever before. */
    function medalFor(addr: string, district: number, before: number) {
      // An address that is not ranked gives -1 and so place 0, which the next line turns away.
      // Somebody who moves from 7 to 9 and lands third gets place 3, and their counts go from [0,
      // 0, 0] to [0, 0, 1].
      const place = 1 + ranked().findIndex((skier) => skier.addr === addr)
      if (district <= before || place < 1 || place > MEDALS.length) return {}
      const won = medals.get(addr) ?? [0, 0, 0]
      medals.set(
        addr,
        won.map((times, at) => times + (at === place - 1 ? 1 : 0)),
      )
      const body = medalDrawing(MEDALS[place - 1] ?? '', district)
      const labels = { app: 'morvik', type: 'ord', p: 'ski-medal', name: `Velmora Downhill: ${MEDALS[place - 1]}` }
      const [txid] = inscribe(world.main, addr, { contentType: 'image/svg+xml', body, map: labels }).split('_')
      return { medal: { place, district, txid } }
    }

    return {
      'POST /api/ski/run': async (call) => {
        const { address: addr, record: said } = knownSigner(world, await recordIn(call))
        const run = readAs(RunShape, said)
        if (said.p !== 'ski-run' || !run) throw new Refused(400, { error: 'That is no run.' })
        const key = `${addr} ${run.startedAt}`
        const known = ended.get(key)
        if (known) return known
        // This has to be read before the run is stored. Afterwards the ranking would already hold
        // the new result, `before` would equal it, and `medalFor` would find no progress.
        const before = ranked().find((skier) => skier.addr === addr)?.best ?? 0
        // One second is added to the time, so 9 seconds allow 308 × 10 = 3080 units. A run that is
        // too fast is still kept, but with `ranked` false, so it cannot change the ranking.
        const isPossible = run.furthest * DISTRICT <= FASTEST * (run.seconds + 1)
        runs.set(key, { ...run, addr, ranked: isPossible, heardAt: unixNow() })
        if (!run.ended) return { ok: true, ranked: isPossible }
        const best = Math.max(before, isPossible ? run.furthest : 0)
        const answer = { ok: true, ranked: isPossible, best, ...(isPossible && medalFor(addr, run.furthest, before)) }
        // There is no await between the lookup in `ended` and this line, so two equal reports
        // cannot both get past the lookup.
        ended.set(key, answer)
        return answer
      },
      'GET /api/ski/board': () => {
        const skiing = onSlope()
        const isSkiing = (addr: string) => skiing.some((run) => run.addr === addr)
        const company = desk.skiers.filter(({ online }) => online)
        return {
          best: ranked().map(({ last: _, ...skier }) => ({
            ...skier,
            online: skier.online === true || isSkiing(skier.addr),
            medals: medals.get(skier.addr) ?? [0, 0, 0],
            runs: [...runs.values()].filter(({ addr, ended }) => ended && addr === skier.addr).length,
          })),
          online: [
            ...skiing.map((run) => ({ ...nameOf(run.addr), last: run.furthest })),
            ...company.map(({ online: _, best, last = best, ...who }) => ({ ...who, last })),
          ],
        }
      },
    }
  },
}
