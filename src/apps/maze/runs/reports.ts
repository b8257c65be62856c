// Tells the reader how a run is going, and where it ended. This needs a wallet that can sign runs.
import { postGameRecord } from '#people/reader/assertions.ts'
import { jsonPost, readerAnswer } from '#reader/answer.ts'
import { roomCentre, toCell } from '../layout/ground/grid.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import type { MazeLife, MazeRun } from './run.ts'
import { type MazeRunReport, mazeWallet, type RunDeath } from './wallet.ts'

const EVERY = 20

/** Sends a report about the run. Never throws, because a failed report must not stop the game. */
export async function sendRunReport(run: MazeRun, { deaths }: MazeLife, died?: RunDeath): Promise<void> {
  const { startedAt, furthest, district, kills, damage, shots, cheated } = run
  const wallet = mazeWallet()
  if (!wallet.signMazeRun) return
  // Copy the run as it is now, because it goes on while the report is signed.
  const report: MazeRunReport = {
    ...(died && { died }),
    startedAt,
    furthest,
    district,
    kills,
    deaths,
    damage,
    shots: { ...shots },
    cheated,
  }
  try {
    await readerAnswer('/api/maze/run', { ...jsonPost(await wallet.signMazeRun(report)), first: true })
  } catch {
    // Don't try again, because the next report has newer values. But if the report of a death fails, there is no skull.
  }
}

/**
 * Returns where the player died, with the last words. Returns undefined for a place that belongs to no district, such
 * as the inside of a solid wall.
 */
export function deathAt({ maze, player }: MazeWorld, message: string): RunDeath | undefined {
  const { district } = maze.grid.at(toCell(player.x), toCell(player.z))
  const room = district && maze.rooms.get(district.height)
  if (!room) return undefined
  const { x, z } = roomCentre(room)
  return { district: district.height, dx: player.x - x, dz: player.z - z, message }
}

export class Reports implements MazePart {
  private since = 0

  constructor(private readonly world: MazeWorld) {}

  step(dt: number): void {
    const { player, kept } = this.world
    this.since += dt
    if (this.since < EVERY || player.dying > 0) return
    this.since = 0
    void sendRunReport(kept.run, kept.life)
  }

  /**
   * Reports the end of a run. Add the run to the player's totals before you call this. If the player got past Genesis
   * without a cheat code, the run is also recorded on chain. Resolves when the report has been sent or has failed.
   */
  async tellEnd(death: RunDeath | undefined): Promise<void> {
    const { run, life } = this.world.kept
    const { startedAt, furthest, district, kills, damage, cheated } = run
    const record = { startedAt, furthest, district, kills, deaths: life.deaths, damage }
    await sendRunReport(run, life, death)
    if (!cheated && furthest > 0) void postGameRecord('maze-run', record)
  }
}
