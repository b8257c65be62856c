// Every effect of a fight at a few moments of its life, and every charge, flying and laid.
import { useEffect, useRef } from 'react'
import {
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshLambertMaterial,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  WebGLRenderer,
} from 'three'
import { WEAPON_BEHAVIOUR } from '../arms/behaviour.ts'
import { spriteReady } from '../pixels/atlas.ts'
import { flyingCharge, laidCharge } from './charges/charges.ts'
import { Effects } from './effects.ts'
import { createHoleDecals } from './holes.ts'
import type { Spot } from './world.ts'

type Show = (effects: Effects, at: Spot) => void

/**
 * Each entry holds an effect and the seconds after its start at which it is drawn. Each moment
 * lies before the effect's end, because a finished effect is removed and would leave an empty
 * place.
 */
const SHOWN: readonly (readonly [show: Show, ...moments: number[]])[] = [
  [(effects, at) => effects.blast(at, 6), 0.03, 0.12, 0.22, 0.34, 0.5, 0.6],
  [(effects, at) => effects.fire(at, 3.5, 5), 0.1, 2, 4.9],
  [(effects, at) => effects.flame(at, { x: 0.7, y: 0, z: 0 }), 0.05, 0.2, 0.4],
  [(effects, at) => effects.flash(at), 0.03, 0.15],
  [(effects, at) => effects.tracer(at, { ...at, x: at.x + 5 }, false), 0.01],
  [(effects, at) => effects.tracer(at, { ...at, x: at.x + 5 }, true), 0.01],
]
const COLUMNS = 6
const WIDE = 10

async function draw(canvas: HTMLCanvasElement): Promise<void> {
  const pictures = ['spark-1', 'smoke-1', 'flame-1', ...Array.from({ length: 8 }, (_, at) => `boom-${at + 1}`)]
  // Effects leave out or replace a picture whose sheet hasn't loaded, and this scene is rendered
  // only once, so the pictures must be ready first.
  await Promise.all(pictures.map(spriteReady))
  const scene = new Scene()
  const sun = new DirectionalLight('#fff0d8', 2.4)
  sun.position.set(-3, 6, 5)
  scene.add(new HemisphereLight('#fff6e6', '#8a78b0', 1.4), sun)
  const ground = new Mesh(
    new PlaneGeometry(200, 200).rotateX(-Math.PI / 2),
    new MeshLambertMaterial({ color: '#3d3549' }),
  )
  scene.add(ground)
  const moments = SHOWN.flatMap(([show, ...all]) => all.map((moment) => [show, moment] as const))
  moments.forEach(([show, moment], at) => {
    // Each moment gets its own `Effects`, because `frame` moves on everything in it; in a shared
    // one, the earlier effects would grow older with each new moment.
    const effects = new Effects(scene)
    const column = at % COLUMNS
    const row = Math.floor(at / COLUMNS)
    // The columns are centred on x = 0: column 0 is at (0 - 3 + 0.5) * 10 = -25, and column 5 at
    // 25.
    show(effects, { x: (column - COLUMNS / 2 + 0.5) * WIDE, y: 1.2, z: -12 * row })
    effects.frame(moment)
  })
  const weapons = Object.entries(WEAPON_BEHAVIOUR)
  const flying = weapons.filter(([, { kind }]) => kind === 'thrown' || kind === 'launched')
  const laid = weapons.filter(([, { kind }]) => kind === 'laid')
  // Flying charges come first, so that the index alone tells below which ones hang at height 1 and
  // which lie on the ground.
  const charges = [...flying.map(([id]) => flyingCharge(id)), ...laid.map(([id]) => laidCharge(id).object)]
  charges.forEach((charge, at) => {
    charge.position.set(1.5 * (at - charges.length / 2), at < flying.length ? 1 : 0.01, 14)
    charge.rotation.y = 0.9
    charge.scale.setScalar(2)
    scene.add(charge)
  })
  const holes = createHoleDecals(scene, 3)
  // Each shot starts at height 5 and goes straight down for a distance of 5, so it meets the
  // ground at height 0.
  for (const x of [-3, 0, 3])
    holes.shot({ x, y: 5, z: 10 }, { x: 0, y: -1, z: 0 }, { t: 5, n: { x: 0, y: 1, z: 0 } }, x !== 0)
  holes.frame(0.02)
  const renderer = new WebGLRenderer({ canvas, antialias: true, preserveDrawingBuffer: true })
  // With `false`, the canvas keeps its CSS size, so its width of 100% still holds. 1200 / 800 is
  // the camera's aspect of 1.5.
  renderer.setSize(1200, 800, false)
  const camera = new PerspectiveCamera(50, 1.5, 0.1, 300)
  camera.position.set(0, 24, 36)
  camera.lookAt(0, 0, -8)
  renderer.render(scene, camera)
}

export function FightEffects() {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    if (canvas.current) void draw(canvas.current)
  }, [])
  return <canvas ref={canvas} width={1200} height={800} style={{ display: 'block', width: '100%' }} />
}
