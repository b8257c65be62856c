// Moves the janitor while he mops. He walks slowly backwards until something is in his way, then rests, turns, and goes
// on.
import { hallsMove } from '../collisions.ts'

const SPEED = 0.11
const BODY = 0.42
const PAUSE_SECONDS = 1.2
const TURN_SPEED = 1.5

export class JanitorWalk {
  heading = 0
  doing: 'walk' | 'pause' | 'turn' = 'walk'
  private pause = 0
  private turn = 0
  private bumps = 0

  constructor(
    private readonly seed: number,
    public x: number,
    public z: number,
  ) {}

  step(dt: number): void {
    if (this.pause > 0) {
      this.pause -= dt
      this.doing = 'pause'
    } else if (this.turn > 0) {
      const turned = Math.min(this.turn, TURN_SPEED * dt)
      this.turn -= turned
      this.heading += turned
      this.doing = 'turn'
    } else {
      this.doing = 'walk'
      this.back(SPEED * dt)
    }
  }

  private back(far: number): void {
    const { x, z } = hallsMove(
      this.seed,
      this.x,
      this.z,
      -Math.sin(this.heading) * far,
      -Math.cos(this.heading) * far,
      BODY,
    )
    const moved = Math.hypot(x - this.x, z - this.z)
    this.x = x
    this.z = z
    if (moved >= far / 2) {
      this.bumps = 0
      return
    }
    this.bumps++
    this.pause = PAUSE_SECONDS
    // The janitor turns around when something is in his way. If he is still stuck, he tries quarter turns.
    this.turn = this.bumps === 1 ? Math.PI : Math.PI / 2
  }
}
