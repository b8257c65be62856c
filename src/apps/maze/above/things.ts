// Collects the things in the rooms for the view from above.
import { byHeight } from '../layout/by-height.ts'
import { CELL_SIZE, GRID_CENTRE } from '../layout/ground/grid.ts'
import type { DecorPlace, Maze, SecretPlace, SwitchPlace, TorchPlace, WallSpot } from '../layout/types.ts'
import { HUNG_OUT, TORCH_FRAME, TORCH_HIGH, TORCH_TALL } from '../scene/things.ts'
import type { TopThing } from '../top/state.ts'
import type { MazeProp, MazeWorld } from '../world.ts'

const SWITCH = { tall: 2.2, high: 2.3 }
const SKULL = 1.5

const toGrid = (at: number): number => at / CELL_SIZE + GRID_CENTRE
const cells = (units: number): number => units / CELL_SIZE

/** Moves a place from the middle of its cell to the wall. */
const hung = ({ x, z }: { readonly x: number; readonly z: number }, { dx, dy }: Pick<WallSpot, 'dx' | 'dy'>) => ({
  x: x + dx * HUNG_OUT,
  z: z + dy * HUNG_OUT,
})

/** Describes a thing for the view from above. Positions and sizes are given in units, and returned in cells. */
const thing = (
  sprite: string,
  at: { readonly x: number; readonly z: number },
  tall: number,
  lift = 0,
  wall?: Pick<WallSpot, 'dx' | 'dy'> | null,
): TopThing => ({
  sprite,
  x: toGrid(at.x),
  z: toGrid(at.z),
  tall: cells(tall),
  lift: cells(lift),
  ...(wall && { wall: [wall.dx, wall.dy] as const }),
})

export class TopThings {
  private readonly decor: Map<number, DecorPlace[]>
  private readonly secrets: Map<number, SecretPlace[]>
  private readonly torches: Map<number, TorchPlace[]>
  private readonly switches: Map<number, SwitchPlace[]>
  private readonly props: Map<number, MazeProp[]>
  private readonly still = new Map<number, readonly TopThing[]>()

  constructor(private readonly world: Pick<MazeWorld, 'maze' | 'props' | 'inSight' | 'opened' | 'fight' | 'skulls'>) {
    const { maze, props } = world
    // Leave out what hangs from the ceiling: seen from above, it would hide people.
    this.decor = byHeight(maze.decor.filter(({ hang }) => hang !== 'ceiling'))
    this.secrets = byHeight(maze.secrets)
    this.torches = byHeight(maze.torches)
    this.switches = byHeight(maze.switches)
    this.props = byHeight(props.values())
  }

  /** `time` in seconds. */
  now(time: number): { things: TopThing[]; torches: { x: number; z: number }[] } {
    const { inSight, opened, fight, skulls } = this.world
    const things: TopThing[] = []
    const torches: { x: number; z: number }[] = []
    const flame = Math.floor(time / TORCH_FRAME)
    for (const height of inSight) {
      things.push(...this.stillIn(height))
      for (const torch of this.torches.get(height) ?? []) {
        const isOut = torch.out || fight.torchesOut.has(torch)
        const sprite = isOut ? 'torch-out' : (torch.phase + flame) % 2 === 0 ? 'torch-1' : 'torch-2'
        things.push(thing(sprite, torch, TORCH_TALL, TORCH_HIGH - TORCH_TALL / 2, torch))
        if (!isOut) torches.push({ x: toGrid(torch.x), z: toGrid(torch.z) })
      }
      for (const lever of this.switches.get(height) ?? []) {
        const sprite = opened.switched.has(lever.opens) ? 'switch-on' : 'switch-off'
        things.push(thing(sprite, hung(lever, lever), SWITCH.tall, SWITCH.high, lever))
      }
      for (const prop of this.props.get(height) ?? []) if (!prop.gone) things.push(thing(prop.kind, prop, prop.tall))
      for (const skull of skulls.get(height) ?? []) things.push(thing('deco-bones', skull, SKULL))
    }
    return { things, torches }
  }

  private stillIn(height: number): readonly TopThing[] {
    const known = this.still.get(height)
    if (known) return known
    const made = [
      ...(this.decor.get(height) ?? []).map((decor) => {
        const { sprite, tall, hang, spot } = decor
        return thing(sprite, spot ? hung(decor, spot) : decor, tall, hang === 'wall' ? 4.95 - tall / 2 : 0, spot)
      }),
      ...(this.secrets.get(height) ?? []).map((secret) => thing(secret.egg, secret, 1.8)),
      ...padsIn(this.world.maze, height),
    ]
    this.still.set(height, made)
    return made
  }
}

const padsIn = ({ teleports }: Maze, height: number): TopThing[] =>
  teleports
    .filter((teleport) => teleport.height === height)
    .flatMap(({ room, end }) =>
      [room, end].map((key) => ({ sprite: 'fx-teleport', x: key >> 12, z: key & 4095, tall: 0.34, lift: 0 })),
    )
