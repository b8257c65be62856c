// The pictures of the games, one family after the other. With ?family=Foes, only that family.
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { OrthographicCamera, Scene, WebGLRenderer } from 'three'
import { FOE_SPRITE_RECTS, SPRITE_RECTS, spriteReady } from './atlas.ts'
import { HERO_FRAMES } from './heroes/frames.ts'
import { describeHeroLook, heroLookFor } from './heroes/looks.ts'
import { heroSheetReady, paintHeroFrame } from './heroes/sheets.ts'
import { createHeroSprite } from './heroes/sprite.ts'
import { LAND_PICTURES, landPictureUrl } from './landscapes.ts'
import { drawPixelText, PIXEL_FONT, pixelTextWidth } from './pen/pixel-font.ts'
import { buildPixelSprites } from './pen/pixel-sprites.ts'
import { BADGE_RECTS, BADGES, HUD_RECTS, HUD_SHEET, TOP_SPRITE_RECTS, TOP_SPRITES } from './sheets.ts'

/**
 * Gives a finished canvas, at once or later. Null means that there is no picture, and its name
 * turns red.
 */
type Load = () => HTMLCanvasElement | null | Promise<HTMLCanvasElement | null>

function Picture({ name, load, zoom = 1 }: { name: string; load: Load; zoom?: number }) {
  const place = useRef<HTMLDivElement>(null)
  const [missing, setMissing] = useState(false)
  // Setting `missing` draws this component again with the same `load`, so the effect does not run
  // a second time. It runs again only when the parent passes a new function or zoom.
  useEffect(() => {
    let shown = true
    Promise.resolve(load()).then((picture) => {
      // A slow picture may arrive after the component has gone or has started another load, and
      // must then be dropped.
      if (!shown) return
      setMissing(!picture)
      if (!picture) return
      // Enlarges by style alone: with zoom 4, a canvas 11 pixels wide is shown 44 wide and keeps
      // its 11 pixels.
      picture.style.width = `${picture.width * zoom}px`
      picture.style.imageRendering = 'pixelated'
      place.current?.replaceChildren(picture)
    })
    return () => {
      shown = false
    }
  }, [load, zoom])
  return (
    <figure style={{ margin: 0 }}>
      <div ref={place} />
      <figcaption style={{ fontSize: 11, color: missing ? '#ff8a8a' : '#c9cfda' }}>{name}</figcaption>
    </figure>
  )
}

/**
 * Uses only the keys of `rects`. The maps of heroes and pixel art are therefore turned into
 * objects first.
 */
const all = (rects: object, load: (name: string) => ReturnType<Load>, zoom?: number) =>
  Object.keys(rects).map((name) => <Picture key={name} name={name} load={() => load(name)} zoom={zoom ?? 1} />)

function text(): HTMLCanvasElement {
  const signs = [...PIXEL_FONT.keys()].join('')
  const canvas = document.createElement('canvas')
  // 49 signs need 49 × 4 - 1 = 195 pixels, as the last one has no gap after it.
  canvas.width = pixelTextWidth(signs)
  canvas.height = 5
  const context = canvas.getContext('2d')
  if (context) drawPixelText(context, signs, 0, 0, '#ffffff')
  return canvas
}

const hero = async (frame: string, person: string) => {
  // This also resolves if the sheets failed to load. paintHeroFrame then returns null, and the
  // picture counts as missing.
  await heroSheetReady()
  return paintHeroFrame(frame, heroLookFor(person))
}

/** Draws the people of the family "People" again, this time recoloured by the graphics card. */
async function crowd(): Promise<HTMLCanvasElement> {
  // The scene is drawn only once, so the sheets must be there before show() is called, or the
  // heroes would stay hidden.
  await heroSheetReady()
  const scene = new Scene()
  PEOPLE.forEach((id, i) => {
    const hero = createHeroSprite(heroLookFor(id))
    // Every third person, from the first, stands on guard, and every second one is mirrored, so
    // both paths of show() are seen.
    hero.show(i % 3 ? 'idle' : 'guard', i % 2 === 1)
    hero.sprite.position.set(i + 0.5, 0, 0)
    scene.add(hero.sprite)
  })
  // Keeps the single drawn image in the canvas after it has been put on the page.
  const renderer = new WebGLRenderer({ alpha: true, preserveDrawingBuffer: true })
  renderer.setSize(PEOPLE.length * 150, 300)
  // One unit is 150 pixels both ways: 14 people give 2100 across, and the height from -0.05 to
  // 1.95 gives 300. Near -1 and far 1 enclose the sprites at depth 0.
  renderer.render(scene, new OrthographicCamera(0, PEOPLE.length, 1.95, -0.05, -1, 1))
  return renderer.domElement
}

const PEOPLE = ['abc', 'ann', 'bob', 'cleo', 'dan', 'eve', 'finn', 'gil', 'hana', 'ivo', 'jun', 'kim', 'leo', 'mia']

/**
 * The values are functions, so a family that is filtered out loads and paints nothing. The keys
 * are the headings and also what ?family must match exactly.
 */
const FAMILIES: Readonly<Record<string, () => ReactNode>> = {
  'Hands, weapons and things': () => all(SPRITE_RECTS, spriteReady),
  Foes: () => all(FOE_SPRITE_RECTS, spriteReady),
  'The Maze from above': () => all(TOP_SPRITE_RECTS, (name) => TOP_SPRITES.ready(name)),
  'Status bar': () => all(HUD_RECTS, (name) => HUD_SHEET.ready(name)),
  Badges: () => all(BADGE_RECTS, (name) => BADGES.ready(name)),
  People: () =>
    PEOPLE.map((id) => (
      <Picture key={id} name={`${id}: ${describeHeroLook(heroLookFor(id))}`} load={() => hero('idle', id)} />
    )),
  'People in 3D': () => <Picture name="by the graphics card" load={crowd} />,
  Heroes: () => all(Object.fromEntries(HERO_FRAMES), (name) => hero(name, 'mia')),
  'Pixel art': () => [
    <Picture key="font" name="the font" load={text} zoom={4} />,
    ...all(Object.fromEntries(buildPixelSprites()), (name) => buildPixelSprites().get(name)?.c ?? null, 4),
  ],
  Landscapes: () =>
    LAND_PICTURES.map((name) => (
      <figure key={name} style={{ margin: 0 }}>
        <img src={landPictureUrl(name)} alt={name} width={800} height={450} />
        <figcaption>{name}</figcaption>
      </figure>
    )),
}

export function GamePictures() {
  // Without the parameter, or with an empty one, all families are shown.
  const wanted = new URLSearchParams(location.search).get('family')
  return (
    <main style={{ padding: 16, background: '#4a5668', color: '#ffffff' }}>
      <h1>Pictures of the games</h1>
      {Object.entries(FAMILIES)
        .filter(([name]) => !wanted || name === wanted)
        .map(([name, pictures]) => (
          <section key={name}>
            <h2>{name}</h2>
            <div style={{ display: 'flex', flexWrap: 'wrap', gap: 10, alignItems: 'end' }}>{pictures()}</div>
          </section>
        ))}
    </main>
  )
}
