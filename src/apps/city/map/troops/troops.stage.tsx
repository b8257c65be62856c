// ?show=Troops&era=0..3 shows every troop of an era in every pose. ?show=TroopsInTown&steps=200&zoom=2 shows a battle
// on the map after so many steps.
import { useEffect, useRef } from 'react'
import { startRaidBattle } from '../../army/raid.ts'
import { TROOP_KINDS } from '../../sim/rules/troops.ts'
import { createCityView } from '../city-view.ts'
import { grownTown } from '../town.testing.ts'
import { drawTroop, type TroopFigure } from './figure.ts'
import { raidLayer } from './raid-layer.ts'

const wanted = new URLSearchParams(location.search)
/**
 * A missing parameter gives `otherwise`, but an empty one gives 0. Text that isn't a number gives
 * NaN, and with that as `steps` the battle doesn't advance at all.
 */
const number = (name: string, otherwise: number) => Number(wanted.get(name) ?? otherwise)

/**
 * The columns of the sheet: 2 + 4 + 3 + 4 = 13 poses and frames. Foot soldiers look the same in
 * the last two; only vehicles change between them.
 */
const STEPS: readonly (readonly [TroopFigure['pose'], number])[] = [
  ...[0, 1].map((frame) => ['idle', frame] as const),
  ...[0, 1, 2, 3].map((frame) => ['walk', frame] as const),
  ...[0, 1, 2].map((frame) => ['attack', frame] as const),
  ...[0, 1, 2, 3].map((frame) => ['fall', frame] as const),
]
const CELL = 84

export function Troops() {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const pen = canvas.current?.getContext('2d')
    if (!pen) return
    pen.fillStyle = '#7fa650'
    pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height)
    const era = number('era', 0)
    for (const [row, kind] of TROOP_KINDS.entries())
      for (const dir of [0, 1, 2, 3])
        for (const [at, [pose, frame]] of STEPS.entries()) {
          const y = CELL * (4 * row + dir) + 62
          // A size of 44 makes each cell two pixels wide. Directions 0 and 2 show raiders, 1 and 3
          // defenders. The seed depends on the line alone, so a soldier keeps his face through all
          // his poses.
          drawTroop(pen, {
            x: CELL * at + 42,
            y,
            T: 44,
            era,
            kind,
            team: dir % 2,
            dir,
            pose,
            frame,
            seed: 7 * row + dir,
          })
        }
  }, [])
  // The height has room for twelve lines: three kinds in four directions.
  return <canvas ref={canvas} width={CELL * STEPS.length} height={CELL * 12} />
}

/**
 * The battle measures places in these units, 256 to a tile, while `RaidView` wants tiles.
 */
const CELL_UNITS = 256

export function TroopsInTown() {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    if (!canvas.current) return
    const { city, plot } = grownTown(2)
    city.army = { militia: 30, archer: 20, brute: 6 }
    const view = createCityView(canvas.current, { plot, labels: false })
    view.setSim(city)
    const { battle } = startRaidBattle(city, 's', 'stage', { militia: 60, archer: 40, brute: 20 }, 2)
    // Runs the whole battle up to this moment at once. Nothing steps it afterwards, so the map
    // shows a frozen scene; 200 steps are twenty seconds of fighting.
    for (let step = number('steps', 200); step > 0; step--) battle.step()
    const tiles = (units: number) => units / CELL_UNITS
    const shots = battle.shots.map(({ fx, fy, tx, ty, arrow }) => ({
      fx: tiles(fx),
      fy: tiles(fy),
      tx: tiles(tx),
      ty: tiles(ty),
      arrow,
    }))
    view.setRaid(
      raidLayer({
        t: () => battle.t,
        units: () => battle.units.map((unit) => ({ ...unit, x: tiles(unit.x), y: tiles(unit.y) })),
        // The time is renewed at each call, so a shot stays about 60 / 200 = 0.3 of the way
        // through its life and never fades out. The mark below is held in the same way.
        shots: () => shots.map((shot) => ({ ...shot, at: performance.now() - 60 })),
        marks: () => [{ x: 32, y: 40, kind: 'attack', at: performance.now() - 100 }],
      }),
    )
    // Looks for a raider who still stands. If there is none, the view centres on 8192 / 256 = tile
    // 32 both ways.
    const front = battle.units.find(({ team, hp }) => team === 0 && hp > 0)
    view.center(tiles(front?.x ?? 8_192), tiles(front?.y ?? 8_192))
    view.zoomTo(number('zoom', 2))
    return () => view.destroy()
  }, [])
  return (
    <canvas ref={canvas} aria-label="A battle in town" style={{ width: '100vw', height: '100vh', display: 'block' }} />
  )
}
