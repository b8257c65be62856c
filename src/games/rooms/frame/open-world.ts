// Runs a world in its 3D view while its screen is open.
import { type Controls, type ControlsOptions, takeControls } from '../../first-person/controls.ts'
import { hasKeys, shareKeys } from '../../first-person/keys.ts'
import { walkBy } from '../../first-person/pilot.ts'
import { openView, type View3d, type ViewOptions } from '../../world3d/view.ts'
import type { Kit, Player, World } from './world.ts'

interface Opening<State> extends ViewOptions {
  readonly build: (kit: Kit) => World<State>
  readonly onInput: () => void
}

export interface OpenWorld<State> {
  readonly view: View3d
  update(state: State): void
  rest(on: boolean): void
  end(): void
}

const MARK_MS = 200

/** Writes the player's place and movement on the element, for tests. */
function markPlayer(root: HTMLElement, { at, body }: Pick<Player, 'at' | 'body'>) {
  // `at` and `body` are taken from the player once, so the player has to change these objects in
  // place; with new ones, the marks would go stale.
  let marked = 0
  return (time: number) => {
    if (root.dataset.anim !== body.anim) root.dataset.anim = body.anim
    // Only the place is held back: with frames at 1000, 1100 and 1200, it is written at 1000 and
    // 1200.
    if (time - marked < MARK_MS) return
    marked = time
    root.dataset.at = `${at.x.toFixed(1)},${at.z.toFixed(1)}`
  }
}

/** Opens a view on the element and builds the world in it. Returns null on a device that can't draw in 3D. */
export function openWorld<State>(
  root: HTMLElement,
  { build, onInput, ...options }: Opening<State>,
): OpenWorld<State> | null {
  // `world` is assigned further down, so a frame that ran before `make` has returned would throw.
  const view = openView(root, (dt, time) => world.frame(dt, time), options)
  if (!view) return null
  // Collects the controls that the world takes, so that `rest` and `close` reach them all.
  const taken: Controls[] = []
  const returnKeys = shareKeys(root)
  const close = () => {
    for (const one of taken) one.stop()
    returnKeys()
    view.end()
  }
  const controls = (wanted: ControlsOptions = {}) => {
    const heard = () => {
      onInput()
      wanted.onInput?.()
    }
    // `onInput` comes after the spread because `heard` replaces the world's own handler and calls
    // it itself.
    const one = takeControls(view, () => hasKeys(root), { ...wanted, onInput: heard })
    taken.push(one)
    return one
  }
  const walk = (wanted: Parameters<Kit['walk']>[0]): Player => {
    const own = controls(wanted)
    const pilot = walkBy(view, own, wanted)
    const mark = markPlayer(root, pilot)
    return {
      ...pilot,
      controls: own,
      arms: null,
      fights: null,
      // Marks after the pilot's step, so that the element shows the place that this step led to.
      step(dt, time, isDown, fallen) {
        pilot.step(dt, time, isDown, fallen)
        mark(time)
      },
    }
  }
  const make = () => {
    try {
      return build({ root, view, walk, controls, company: null })
    } catch (error) {
      // The caller gets no object to call `end` on if the build throws, so the view, keys and
      // controls are released here.
      close()
      throw error
    }
  }
  const world = make()
  return {
    view,
    update: (state) => world.update?.(state),
    rest(on) {
      view.rest(on)
      for (const one of taken) one.rest(on)
      world.rest?.(on)
    },
    end() {
      // The world ends first, while its view and controls still exist.
      world.end?.()
      close()
    },
  }
}
