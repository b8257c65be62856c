// Shows all kinds of figures and things as they look from above.
import { useEffect, useRef } from 'react'
import { spriteReady } from '#games/pixels/atlas.ts'
import { TOP_SPRITES } from '#games/pixels/sheets.ts'
import { weaponIcon } from './names.ts'
import { paintFigures } from './paint.ts'
import type { TopFigures, TopFoe, TopPlayer } from './state.ts'

/**
 * The base that the variants below change. Nine seconds since landing, Use and a boost is longer
 * than those effects last, so they stay hidden unless a variant sets a smaller value.
 */
const PLAYER: TopPlayer = {
  x: 0,
  z: 0,
  dir: 'down',
  isMoving: false,
  yaw: Math.PI * 0.8,
  isHurt: false,
  dyingFor: null,
  lift: 0,
  held: weaponIcon('shotgun'),
  doing: null,
  emote: null,
  landed: 9,
  used: 9,
  boosted: 9,
  boosts: [],
}
const FOE: TopFoe = {
  x: 0,
  z: 0,
  dir: 'left',
  isMoving: false,
  who: 'beard',
  state: 'chase',
  t: 0.3,
  isBurning: false,
  isBlind: false,
  isCharred: false,
  windup: null,
  throwing: null,
  carries: null,
  flash: 0,
}
/**
 * The first variant appears in the full scene, and the others get a scene of their own in `draw`.
 */
const PLAYERS: readonly Partial<TopPlayer>[] = [
  { doing: { use: 'shoot', k: 0.05 } },
  { held: weaponIcon('sword'), doing: { use: 'swing', k: 0.4 }, yaw: -1.2 },
  { held: weaponIcon('knife'), doing: { use: 'jab', k: 0.3 }, yaw: 0 },
  { held: null, doing: { use: 'punch', k: 0.5 }, used: 0.2 },
  { boosts: ['speed', 'rage'], boosted: 0.3, lift: 0.2 },
  { emote: 0.5, landed: 0.15 },
  { dyingFor: 0.7 },
  { isHurt: true, yaw: 1.4 },
]
/**
 * The position in this list decides the place on the canvas, four to a row, starting in row 2.
 */
const FOES: readonly Partial<TopFoe>[] = [
  { isMoving: true },
  { who: 'bald', state: 'fight', windup: 0.8 },
  { who: 'gray', state: 'hit', flash: 1 },
  { isBurning: true },
  { who: 'bald', isBlind: true },
  { throwing: 0.5, carries: 'barrel' },
  { who: 'gray', state: 'down', t: 0.2 },
  { state: 'down', isCharred: true, t: 2 },
]

const NOTHING = { people: [], foes: [], loot: [], things: [], thrown: [], effects: [], shots: [] }

function draw(canvas: HTMLCanvasElement): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  // Four cells fit across: 800 / 4 = 200 pixels per cell. The height of 1140 then shows 5.7 cells.
  const tile = canvas.width / 4
  // Keeps the edges of enlarged pixel pictures hard.
  pen.imageSmoothingEnabled = false
  pen.fillStyle = '#4d6b3a'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  // Foe 5 with row 2 lands at x = 1.5 and z = 2 + 1 + 0.7 = 3.7.
  const place = (at: number, row: number) => ({ x: (at % 4) + 0.5, z: row + Math.floor(at / 4) + 0.7 })
  const scene: TopFigures = {
    ...NOTHING,
    time: 1.3,
    player: { ...PLAYER, ...PLAYERS[0], ...place(0, 0) },
    foes: FOES.map((foe, at) => ({ ...FOE, ...foe, ...place(at, 2) })),
    people: [{ x: 0.5, z: 4.7, dir: 'right', isMoving: true, name: '#48 Mira' }],
    loot: [
      { x: 1.3, z: 4.7, icon: 'pk-medkit', sprite: 'medkit', tall: 0.3 },
      { x: 1.8, z: 4.7, icon: null, sprite: 'key-red', tall: 0.3 },
    ],
    things: [{ x: 2.5, z: 4.8, sprite: 'barrel', tall: 0.5, lift: 0 }],
    thrown: [{ x: 3.1, z: 4.6, sprite: 'grenade', size: 0.3, alpha: 1 }],
    effects: [{ x: 3.6, z: 4.6, sprite: 'boom-3', size: 1.2, alpha: 1 }],
    shots: [{ from: { x: 0.6, z: 5.4 }, to: { x: 3.5, z: 5.2 }, kind: 'laser', age: 0.2 }],
  }
  const camera = { ox: 0, oy: 0, tile }
  // Everything counts as visible here, so no figure is left out.
  paintFigures(pen, camera, scene, () => true)
  // `paintFigures` draws one player per call, so the remaining variants need calls of their own.
  // It does not clear the canvas, and therefore the earlier figures remain.
  for (const [at, player] of PLAYERS.entries())
    if (at > 0)
      paintFigures(
        pen,
        camera,
        { ...NOTHING, time: 1.3, player: { ...PLAYER, ...player, ...place(at, 0) } },
        () => true,
      )
}

export function MazeFigures() {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    // The scene is painted once and missing pictures are skipped without a second try, so the
    // drawing waits for these. The canvas is gone if the component was removed in the meantime.
    void Promise.all([TOP_SPRITES.ready('rock'), spriteReady('barrel'), spriteReady('boom-3')]).then(
      () => canvas.current && draw(canvas.current),
    )
  }, [])
  // The canvas has twice as many pixels as its width in CSS, so it stays sharp on dense screens.
  return <canvas ref={canvas} width={800} height={1140} style={{ width: 400 }} />
}
