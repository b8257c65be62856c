// Shows avatars with what they wear, hold and do, in groups. `?family=Hats` shows only the group "Hats".
import { useEffect, useRef } from 'react'
import {
  BoxGeometry,
  Color,
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshLambertMaterial,
  OrthographicCamera,
  Scene,
  WebGLRenderer,
} from 'three'
import type { AvatarLook } from '../looks/avatar-look.ts'
import {
  BEARD_STYLES,
  BOTTOM_STYLES,
  BROW_STYLES,
  EYE_SHAPES,
  GLASSES_STYLES,
  HAIR_STYLES,
  HAT_STYLES,
  MOUTH_STYLES,
  SHOE_STYLES,
  TOP_STYLES,
} from '../looks/choices.ts'
import { defaultAvatarLook } from '../looks/default-look.ts'
import { type AvatarFigure, buildAvatar } from './avatar.ts'
import { HELD_IDS } from './held/held-item.ts'
import type { PoseState } from './pose/mover.ts'

interface Shown {
  name: string
  look: Partial<AvatarLook>
  turn?: number
  state?: PoseState
  mood?: string
  hurt?: boolean
  /** A move, and how many ms after its start to take the picture. */
  act?: readonly [kind: string, after: number]
}

const ANN = { ...defaultAvatarLook('ann'), hat: 'none', glasses: 'none' } as const
const WOMAN: Partial<AvatarLook> = {
  ...ANN,
  body: 'f',
  hair: 'ponytail',
  hairColor: '#7a5230',
  skin: '#f1c4a0',
  eyes: '#2f6f9f',
  top: 'tee',
  topColor: '#1f6f5c',
  bottom: 'jeans',
  bottomColor: '#1d2f5e',
  shoeColor: '#f4f2ee',
  beard: 'none',
  build: 'avg',
  height: 'm',
}
const MAN: Partial<AvatarLook> = { ...WOMAN, body: 'm', hair: 'short', topColor: '#2a6ad0', skin: '#d49a6a' }

const choices = <Field extends keyof AvatarLook>(
  field: Field,
  names: Readonly<Record<string, string>>,
  look: Partial<AvatarLook>,
  more: Partial<Shown> = {},
): Shown[] => Object.keys(names).map((id) => ({ name: id, look: { ...look, [field]: id }, ...more }))

const GAITS = ['stand', 'walk', 'run', 'crouch', 'swim', 'sit', 'jump', 'lift', 'down', 'emote', 'emotewalk']
const PROPS = ['@drink', '@sip', '@push', '@carry']
const MOVES: readonly (readonly [weapon: string, kind: string, after: readonly number[]])[] = [
  ['fists', 'swing', [90, 90]],
  ['knife', 'swing', [70]],
  ['sword', 'swing', [140, 340]],
  ['spear', 'swing', [110]],
  ['chainsaw', 'swing', [100]],
  ['pistol', 'shot', [70]],
  ['rifle', 'shot', [70]],
  ['rpg', 'shot', [70]],
  ['grenade', 'throw', [170, 300]],
  ['landmine', 'throw', [350]],
]

const FAMILIES: Readonly<Record<string, { heads?: boolean; shown: Shown[] }>> = {
  People: {
    shown: ['ann', 'bob', 'cleo', 'dan', 'eve', 'finn', 'gil', 'hana', 'ivo', 'jun', 'kim', 'leo'].map((name) => ({
      name,
      look: defaultAvatarLook(name),
    })),
  },
  Hair: {
    heads: true,
    shown: [
      ...choices('hair', HAIR_STYLES, WOMAN),
      ...choices('hair', HAIR_STYLES, MAN, { turn: 2.6 }),
      ...choices('hair', HAIR_STYLES, WOMAN, { turn: 1.4 }),
    ],
  },
  Hats: {
    heads: true,
    shown: Object.keys(HAIR_STYLES).flatMap((hair) =>
      choices('hat', HAT_STYLES, { ...WOMAN, hair: hair as AvatarLook['hair'], hatColor: '#c8202a' }).map((one) => ({
        ...one,
        name: `${one.name}, ${hair}`,
      })),
    ),
  },
  Faces: {
    heads: true,
    shown: [
      ...choices('eyeShape', EYE_SHAPES, { ...WOMAN, lips: '#d94a6a', blush: true }, { turn: 0 }),
      ...choices('brows', BROW_STYLES, MAN, { turn: 0 }),
      ...choices('mouth', MOUTH_STYLES, { ...MAN, freckles: true }, { turn: 0 }),
      ...choices('beard', BEARD_STYLES, MAN),
      ...choices('glasses', GLASSES_STYLES, WOMAN),
      ...['hurt', 'ko', 'happy'].map((mood) => ({ name: mood, look: MAN, mood, turn: 0 })),
    ],
  },
  Clothes: {
    shown: Object.keys(BOTTOM_STYLES).flatMap((bottom, row) =>
      choices('top', TOP_STYLES, {
        ...(row % 2 ? MAN : WOMAN),
        bottom: bottom as AvatarLook['bottom'],
        bottomColor: '#8e9196',
        shoes: Object.keys(SHOE_STYLES)[row % 3] as AvatarLook['shoes'],
      }).map((one, at) => ({ ...one, name: `${one.name}, ${bottom}`, turn: at % 2 ? 0.4 : 2.7 })),
    ),
  },
  Builds: {
    shown: (['f', 'm'] as const).flatMap((body) =>
      (['s', 'm', 't'] as const).flatMap((height) =>
        (['slim', 'avg', 'broad'] as const).map((build) => ({
          name: `${body} ${height} ${build}`,
          look: { ...(body === 'f' ? WOMAN : MAN), height, build },
        })),
      ),
    ),
  },
  Gaits: {
    shown: [MAN, WOMAN].flatMap((look) =>
      [...GAITS.map((anim) => ({ anim })), ...PROPS.map((weapon) => ({ weapon }))].map((state) => ({
        name: Object.values(state).join(),
        look,
        state,
        turn: 0.9,
      })),
    ),
  },
  Steps: {
    shown: ['walk', 'run', 'sit', 'crouch'].flatMap((anim) =>
      [0, 100, 200, 300].map((after) => ({
        name: `${anim} ${after}`,
        look: { ...WOMAN, bottom: 'skirt' as const },
        state: { anim },
        turn: Math.PI / 2,
        act: ['', after] as const,
      })),
    ),
  },
  Held: {
    shown: ['fists', ...HELD_IDS.filter((id) => !id.startsWith('@'))].flatMap((weapon, at) =>
      [0.3, 1.2].map((turn) => ({ name: weapon, look: at % 2 ? MAN : WOMAN, state: { fight: true, weapon }, turn })),
    ),
  },
  Moves: {
    shown: [
      ...MOVES.flatMap(([weapon, kind, times]) =>
        times.map((after) => ({
          name: `${weapon}, ${kind} ${after}`,
          look: MAN,
          state: { fight: true, weapon },
          turn: 0.9,
          act: [kind, after] as const,
        })),
      ),
      { name: 'hurt', look: WOMAN, mood: 'hurt', hurt: true, act: ['', 100] },
      { name: 'knocked out', look: MAN, mood: 'ko', state: { anim: 'down' }, turn: 2 },
    ],
  },
}

/** The room for each figure in metres, and how many pixels a metre takes. */
const WIDE = { heads: 0.5, people: 1.6 }
const HIGH = { heads: 0.62, people: 2.6 }
const PIXELS = { heads: 270, people: 130 }

/** Poses the figure until its joints have come to rest, then plays its move up to the moment to show. */
function settle(figure: AvatarFigure, { state = {}, act, mood, hurt }: Shown): void {
  figure.setMood(mood)
  let now = 0
  for (; now < 2000; now += 20) figure.pose(state, now)
  if (hurt) figure.hurt(now)
  if (!act) return
  if (act[0]) figure.act(now, act[0])
  for (const end = now + act[1]; now <= end; now += 10) figure.pose(state, now)
}

function drawFamily({ heads, shown }: { heads?: boolean; shown: Shown[] }): HTMLCanvasElement {
  const kind = heads ? 'heads' : 'people'
  const columns = 8
  const rows = Math.ceil(shown.length / columns)
  const wide = WIDE[kind]
  const high = HIGH[kind]
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true })
  renderer.setSize(columns * wide * PIXELS[kind], rows * high * PIXELS[kind])
  const scene = new Scene()
  scene.background = new Color('#655d7c')
  scene.add(new HemisphereLight('#fff6e6', '#8a78b0', 1.5))
  const sun = new DirectionalLight('#fff0d8', 2.6)
  sun.position.set(-3.5, 4.5, 4)
  scene.add(sun)
  const floor = new Mesh(new BoxGeometry(1.2, 0.02, 0.6), new MeshLambertMaterial({ color: '#3a3350' }))
  const figures = shown.map((one, at) => {
    const figure = buildAvatar(one.look)
    const x = ((at % columns) + 0.5) * wide
    const y = (rows - 1 - Math.floor(at / columns)) * high
    figure.group.position.set(x, y + (heads ? 0.3 - figure.height + 0.16 : 0.2), 0)
    figure.group.rotation.y = one.turn ?? 0.35
    settle(figure, one)
    scene.add(figure.group)
    if (!heads)
      scene.add(
        floor
          .clone()
          .translateX(x)
          .translateY(y + 0.19),
      )
    return figure
  })
  if (heads) drawRowByRow(renderer, scene, figures, rows, columns)
  else renderer.render(scene, viewOf(columns * wide, 0, rows * high))
  for (const figure of figures) figure.dispose()
  return renderer.domElement
}

function viewOf(wide: number, bottom: number, high: number): OrthographicCamera {
  const camera = new OrthographicCamera(-wide / 2, wide / 2, high / 2, -high / 2, 0, 20)
  camera.position.set(wide / 2, bottom + high / 2, 5)
  return camera
}

/** Draws each row by itself: otherwise the bodies of one row would hide the heads of the row below. */
function drawRowByRow(renderer: WebGLRenderer, scene: Scene, figures: AvatarFigure[], rows: number, columns: number) {
  const wide = columns * WIDE.heads
  const high = HIGH.heads
  const right = wide * PIXELS.heads
  const up = high * PIXELS.heads
  renderer.setScissorTest(true)
  for (let row = 0; row < rows; row++) {
    figures.forEach(({ group }, at) => {
      group.visible = Math.floor(at / columns) === row
    })
    const bottom = rows - 1 - row
    renderer.setViewport(0, bottom * up, right, up)
    renderer.setScissor(0, bottom * up, right, up)
    renderer.render(scene, viewOf(wide, bottom * high, high))
  }
}

function Family({ name }: { name: string }) {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const family = FAMILIES[name]
    if (family) place.current?.replaceChildren(drawFamily(family))
  }, [name])
  return (
    <section>
      <h2>{name}</h2>
      <div ref={place} />
      <p style={{ fontSize: 11 }}>{FAMILIES[name]?.shown.map((one) => one.name).join(' · ')}</p>
    </section>
  )
}

export function Avatars() {
  const wanted = new URLSearchParams(location.search).get('family')
  return (
    <main style={{ padding: 16, background: '#4a5668', color: '#ffffff' }}>
      <h1>Avatars</h1>
      {Object.keys(FAMILIES)
        .filter((name) => !wanted || name === wanted)
        .map((name) => (
          <Family key={name} name={name} />
        ))}
    </main>
  )
}
