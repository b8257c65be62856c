// Builds the whole city step by step, so that the page stays responsive.
import { Group, Texture } from 'three'
import { breather, yieldToPage } from '#common/clock.ts'
import { skyAndSun } from '#games/world3d/evening.ts'
import { belongings } from '#games/world3d/track.ts'
import { untilIdle, uploadScene } from '#games/world3d/upload.ts'
import type { View3d } from '#games/world3d/view.ts'
import type { OasisLayout } from '../layout/layout.ts'
import { arenaOutside } from './arena-outside.ts'
import { type Beams, beams } from './beams.ts'
import { buildBillboards, type OasisBillboards } from './billboards/billboards.ts'
import { civicModel } from './civic/model.ts'
import { gates } from './gates.ts'
import type { LoadPicture } from './glyphs.ts'
import { detailTexture } from './ground/detail.ts'
import { ground } from './ground/ground.ts'
import { houses } from './houses.ts'
import { monument } from './monument.ts'
import { palms } from './palms.ts'
import { addSigns, signsOf } from './signs.ts'
import { ringOfWater } from './water.ts'

export interface OasisScene {
  /**
   * Sends a beam up from an app's house; returns false if the app has no house. `time` is on the same clock as in
   * `tick`.
   */
  pulse: Beams['pulse']
  /** Sets the ads in the city, and finds the ad under a press. */
  billboards: Omit<OasisBillboards, 'group' | 'tick' | 'begin'>
  /** Call this for each frame, with the animation's clock in milliseconds. */
  tick(time: number): void
  dispose(): void
}

/** How many milliseconds to build before the page may respond to the user. */
const AT_ONCE = 5

/**
 * Builds the city in a scene that `lightScene` has lit. If this fails or `ended` is aborted, the unfinished city is
 * removed and an error is thrown.
 */
export async function buildOasisScene(
  layout: OasisLayout,
  loadPicture: LoadPicture,
  view: Pick<View3d, 'renderer' | 'scene' | 'camera'>,
  ended?: AbortSignal,
): Promise<OasisScene> {
  const { track, free } = belongings()
  const pause = breather(AT_ONCE)
  const breathe = async () => {
    await pause()
    ended?.throwIfAborted()
  }
  const textures = new Set<Texture>()
  const keep: typeof track = (one) => {
    if (one instanceof Texture) textures.add(one)
    return track(one)
  }
  const group = new Group()
  const takeDown = () => {
    group.removeFromParent()
    free()
  }
  try {
    // The page may not have responded for a while, so let it do so first.
    await yieldToPage()
    group.add(await skyAndSun(keep, breathe))
    await breathe()
    const detail = await detailTexture(keep, breathe)
    group.add(await ground(layout, detail, keep, breathe), await houses(layout, keep, breathe))
    const clocks: (() => void)[] = []
    for (const building of layout.buildings) {
      if (!building.civic) continue
      const model = await civicModel(building.civic, building, keep, breathe)
      group.add(model.group)
      if (model.frame) clocks.push(model.frame)
      await breathe()
    }
    const water = await ringOfWater(keep, breathe)
    await breathe()
    group.add(water.mesh, await monument(keep, breathe), await palms(layout, keep, breathe))
    await breathe()
    const lights = beams(layout, keep)
    const moving = [lights, await gates(layout, keep, breathe), await arenaOutside(layout, detail, keep, breathe)]
    group.add(...moving.map((part) => part.group))
    await breathe()
    await addSigns(group, signsOf(layout), loadPicture, keep, breathe)
    const boards = buildBillboards(layout, loadPicture, view.renderer, track)
    await breathe()
    await boards.begin(async () => {
      await untilIdle(view.renderer)
      await breathe()
    })
    group.add(boards.group)
    await uploadScene(view, group, textures, breathe)
    return {
      pulse: lights.pulse,
      billboards: boards,
      tick(time) {
        for (const clock of clocks) clock()
        water.tick(time)
        for (const part of moving) part.tick(time)
        boards.tick(time)
      },
      dispose: takeDown,
    }
  } catch (error) {
    takeDown()
    throw error
  }
}
