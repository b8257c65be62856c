// A game that drives hands, status bar and pad itself, in a cellar. H hurts, B finds a boost.
import { useState } from 'react'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { BOOST_IDS, BOOSTS, type BoostId } from '../arms/supplies.ts'
import { WorldPad } from '../pad/world-pad.tsx'
import { CELLAR, furnishCellar } from '../rooms/cellar.testing.ts'
import type { Kit } from '../rooms/frame/world.ts'
import { WorldScreen } from '../rooms/world-screen.tsx'
import { useWorldMusic } from '../sound/world-music.ts'
import { faceGrin, faceOuch, hudFaceFor, newFaceState } from './bar/face.ts'
import { hudBarHeight } from './bar/layout.ts'
import { StatusBar, type StatusBarState } from './bar/status-bar.tsx'
import type { Controls } from './controls.ts'
import { type ArmsController, mountArms } from './mount-arms.ts'

// Runs a playable cellar in which React draws the pad and status bar while `play` keeps the game's
// state outside React. `WorldScreen` gets the world from `play`, which hands over the arms and
// controls once and then a new snapshot whenever something visible changes. The pad's buttons go
// the other way, straight to those arms and controls. Pad and bar appear only when both the
// handover and the first snapshot have arrived.
fakeFacade()

interface Shown extends StatusBarState {
  readonly w: number
  readonly h: number
}

export function FirstPerson() {
  const [game, setGame] = useState<{ arms: ArmsController; controls: Controls } | null>(null)
  const [shown, setShown] = useState<Shown | null>(null)
  // Copies what `press('crouch')` returns, because the controls themselves hold the toggle.
  const [crouched, setCrouched] = useState(false)
  useWorldMusic('descent')
  const bar = shown ? hudBarHeight(shown.w, shown.h) : 0
  return (
    <div style={{ position: 'fixed', inset: 0, ['--pad-lift' as string]: `${bar}px` }}>
      <WorldScreen build={(kit) => play(kit, setGame, setShown)}>
        {game && shown && (
          <>
            <WorldPad
              onJump={() => game.controls.press('jump')}
              onUse={() => game.arms.use()}
              crouched={crouched}
              onCrouch={() => setCrouched(game.controls.press('crouch'))}
              onEmote={() => game.arms.emote()}
              onBoard={() => game.arms.toggle()}
            />
            <StatusBar state={shown} size={bar} width={shown.w} up onWeapon={() => game.arms.next(1)} />
          </>
        )}
      </WorldScreen>
    </div>
  )
}

function play(
  { root, view, walk }: Kit,
  ready: (game: { arms: ArmsController; controls: Controls }) => void,
  show: (state: Shown) => void,
) {
  furnishCellar(view.scene)
  const arms = mountArms(root)
  arms.bar(true)
  const face = newFaceState()
  // The H key changes this object in place, and each frame copies its values into the snapshot.
  const hurt = { health: 100, armor: 75 }
  let boosts: { id: BoostId; left: number }[] = []
  const player = walk({
    start: { x: 0, z: 2 },
    speed: 3.4,
    move: CELLAR.move,
    use: () => arms.use(),
    hold: (on) => arms.hold(on),
    next: (direction) => arms.next(direction),
    keys: {
      h() {
        // Health falls from 100 to 9 in seven presses, to 0 on the eighth, and back to 100 on the
        // ninth. Armor stays at 0 once it is used up.
        hurt.health = hurt.health > 0 ? Math.max(0, hurt.health - 13) : 100
        hurt.armor = Math.max(0, hurt.armor - 10)
        faceOuch(face)
      },
      b() {
        // The number of boosts still running picks the next kind, so the choice starts again from
        // the first once all have run out.
        const id = BOOST_IDS[boosts.length % BOOST_IDS.length] ?? 'speed'
        boosts = [...boosts, { id, left: BOOSTS[id].seconds }]
        faceGrin(face)
      },
      x: () => arms.toggle(),
      g: () => void arms.emote(),
    },
  })
  ready({ arms, controls: player.controls })
  let last = ''
  return {
    frame(dt: number, time: number) {
      // The player steps first, so that the hands move with this frame's pace and crouch.
      player.step(dt, time)
      arms.frame(dt, player.body.pace, player.body.crouch)
      // Expired boosts go before the snapshot is built, so none is shown with 0 seconds left.
      boosts = boosts.map(({ id, left }) => ({ id, left: left - dt })).filter(({ left }) => left > 0)
      const { weapon, ammo, ammoKind, max } = arms.state
      const state: Shown = {
        weapon,
        ammo,
        ammoKind,
        max,
        ...hurt,
        key: 'red',
        w: root.clientWidth,
        h: root.clientHeight,
        face: hudFaceFor(face, dt, { health: hurt.health }),
        boosts: boosts.map(({ id, left }) => ({ id, left: Math.ceil(left) })).sort((a, b) => b.left - a.left),
      }
      // The snapshot is a new object each frame, so its text is compared instead. Since seconds
      // are rounded up, a running boost causes a redraw about once a second, not every frame.
      const text = JSON.stringify(state)
      if (text !== last) show(state)
      last = text
    },
    end: () => arms.dispose(),
  }
}
