// Plays things that the player says. Each is heard only once on a device.
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { SoundName } from '#games/sound/sound-files.ts'
import type { MazeWorld } from '../world.ts'

const said = new Set<string>()

export function sayOnce({ playAt, player }: MazeWorld, sound: SoundName, key: string): void {
  if (said.has(key)) return
  said.add(key)
  if (readStored(`maze.said.${key}`) !== null) return
  writeStored(`maze.said.${key}`, '1')
  playAt(sound, player.x, player.z, 1.3)
}
