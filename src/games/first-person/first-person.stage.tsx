// The arms, the status bar and the pad over a cellar, to play with.
// Keys are those of `stage-walk.ts`, and H hurts, B finds a boost.
import { useEffect, useRef, useState } from 'react'
import { BOOST_IDS, BOOSTS, type BoostId } from '../arms/supplies.ts'
import { WorldPad } from '../pad/world-pad.tsx'
import { useWorldMusic } from '../sound/world-music.ts'
import { faceGrin, faceOuch, hudFaceFor, newFaceState } from './bar/face.ts'
import { hudBarHeight } from './bar/layout.ts'
import { StatusBar, type StatusBarState } from './bar/status-bar.tsx'
import { type ArmsController, mountArms } from './mount-arms.ts'
import { openStageRoom } from './stage-room.ts'
import { walkAbout } from './stage-walk.ts'

interface Player {
  health: number
  armor: number
  boosts: { id: BoostId; left: number }[]
}

export function FirstPerson() {
  const host = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const game = useRef<ReturnType<typeof play>>(null)
  const [state, setState] = useState<StatusBarState | null>(null)
  const [size, setSize] = useState({ w: 1, h: 1 })
  const [crouched, setCrouched] = useState(false)
  useWorldMusic('descent')
  useEffect(() => {
    if (!host.current || !canvas.current) return
    const playing = play(host.current, canvas.current, setState)
    game.current = playing
    const resizes = new ResizeObserver(([entry]) => {
      if (entry) setSize({ w: entry.contentRect.width, h: entry.contentRect.height })
    })
    resizes.observe(host.current)
    return () => {
      resizes.disconnect()
      playing.stop()
    }
  }, [])
  const bar = hudBarHeight(size.w, size.h)
  return (
    <div
      ref={host}
      style={{
        position: 'fixed',
        inset: 0,
        overflow: 'hidden',
        touchAction: 'none',
        ['--pad-lift' as string]: `${bar}px`,
      }}
    >
      <canvas ref={canvas} style={{ display: 'block', width: '100%', height: '100%' }} />
      <WorldPad
        onJump={() => game.current?.jump()}
        onUse={() => game.current?.arms.use()}
        crouched={crouched}
        onCrouch={() => setCrouched(game.current?.crouch() ?? false)}
        onEmote={() => game.current?.arms.emote()}
        onBoard={() => game.current?.arms.toggle()}
      />
      {state && <StatusBar state={state} size={bar} width={size.w} up onWeapon={() => game.current?.arms.next(1)} />}
    </div>
  )
}

function play(host: HTMLElement, canvas: HTMLCanvasElement, show: (state: StatusBarState) => void) {
  const room = openStageRoom(canvas)
  const arms: ArmsController = mountArms(host)
  arms.bar(true)
  const face = newFaceState()
  const player: Player = { health: 100, armor: 75, boosts: [] }
  const keys = {
    KeyH: () => {
      player.health = player.health > 0 ? Math.max(0, player.health - 13) : 100
      player.armor = Math.max(0, player.armor - 10)
      faceOuch(face)
    },
    KeyB: () => {
      const id = BOOST_IDS[player.boosts.length % BOOST_IDS.length] ?? 'speed'
      player.boosts = [...player.boosts, { id, left: BOOSTS[id].seconds }]
      faceGrin(face)
    },
  }
  let shown = ''
  const frame = (dt: number) => {
    player.boosts = player.boosts.map(({ id, left }) => ({ id, left: left - dt })).filter(({ left }) => left > 0)
    const { weapon, ammo, ammoKind, max } = arms.state
    const state: StatusBarState = {
      ...{ weapon, ammo, ammoKind, max, health: player.health, armor: player.armor, key: 'red' },
      face: hudFaceFor(face, dt, { health: player.health }),
      boosts: player.boosts.map(({ id, left }) => ({ id, left: Math.ceil(left) })).sort((a, b) => b.left - a.left),
    }
    const text = JSON.stringify(state)
    if (text !== shown) show(state)
    shown = text
  }
  const walk = walkAbout(canvas, room, arms, { keys, frame })
  const stop = () => {
    walk.stop()
    arms.dispose()
    room.dispose()
  }
  return { arms, jump: walk.jump, crouch: walk.crouch, stop }
}
