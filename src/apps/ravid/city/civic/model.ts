// The four civic houses by the square, each easy to recognise from afar.
import type { Group } from 'three'
import type { Breathe } from '#common/clock.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisBuilding } from '../../layout/layout.ts'
import type { CivicKey } from '../../layout/places.ts'
import { hall } from './hall.ts'
import { CivicKit } from './kit.ts'
import { library } from './library.ts'
import { market } from './market.ts'
import { net } from './net.ts'

const MODELS: Readonly<Record<CivicKey, (kit: CivicKit) => void>> = { hall, library, market, net }

/** Builds a civic building. If it has moving parts, such as a clock, call `frame` in each frame. */
export async function civicModel(
  key: CivicKey,
  { cx, cz, door }: OasisBuilding,
  track: Track,
  breathe: Breathe,
): Promise<{ group: Group; frame: (() => void) | undefined }> {
  const kit = new CivicKit(track)
  MODELS[key](kit)
  await breathe()
  const group = await kit.build(breathe)
  group.position.set(cx, 0, cz)
  group.rotation.y = Math.atan2(door.nx, door.nz)
  return { group, frame: kit.frame }
}
