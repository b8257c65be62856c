// Brings a scene to the graphics card in small steps: textures in strips, shaders and shapes one by one. If everything
// went with the first picture, a phone would not react for a second.
import { CanvasTexture, DataTexture, type Object3D, type Texture, Vector2, type WebGLRenderer } from 'three'
import { type Breathe, pause } from '#common/clock.ts'
import { blankTexture } from './painting.ts'
import type { View3d } from './view.ts'

/** How many pixels to bring over at a time. */
const STRIP = 128 * 1024
/** Textures with at least this many pixels are brought over in strips, all others in one piece. */
const LARGE = 256 * 1024

/** Returns the rows from `top` on as a texture of their own. */
type Cut = (top: number, rows: number) => Texture

function cutterOf(texture: Texture, most: number): Cut | null {
  if (texture instanceof DataTexture) {
    const { data, width } = texture.image
    return (top, rows) => new DataTexture(data?.subarray(4 * width * top, 4 * width * (top + rows)), width, rows)
  }
  if (!(texture instanceof CanvasTexture)) return null
  // All strips use the same canvas, because browsers take long to find memory for a new one.
  const strip = blankTexture(texture.image.width, most)
  const pen = strip.image.getContext('2d')
  return (top, rows) => {
    if (rows !== strip.image.height) strip.image.height = rows
    pen?.clearRect(0, 0, strip.image.width, rows)
    pen?.drawImage(texture.image, 0, -top)
    return strip
  }
}

/**
 * Waits until the card has done everything that it was given. If Three asks the card for anything earlier, the page
 * stops until then.
 */
export async function untilIdle(renderer: WebGLRenderer): Promise<void> {
  const card = renderer.getContext() as WebGL2RenderingContext
  const mark = card.fenceSync(card.SYNC_GPU_COMMANDS_COMPLETE, 0)
  if (!mark) return
  card.flush()
  do await pause(0)
  while (!card.isContextLost() && card.getSyncParameter(mark, card.SYNC_STATUS) === card.UNSIGNALED)
  card.deleteSync(mark)
}

async function uploadTexture(renderer: WebGLRenderer, texture: Texture, breathe: Breathe): Promise<void> {
  const { width, height } = texture.image as { width: number; height: number }
  const most = Math.floor(STRIP / width)
  const cut = width * height < LARGE ? null : cutterOf(texture, most)
  if (!cut) {
    renderer.initTexture(texture)
    return
  }
  // This only reserves the room for the texture on the card.
  texture.source.dataReady = false
  renderer.initTexture(texture)
  await untilIdle(renderer)
  const place = new Vector2()
  const { generateMipmaps } = texture
  for (let top = 0, strip = 1; top < height; top += most, strip++) {
    const rows = Math.min(most, height - top)
    // Make the smaller versions of the texture only once, after the last strip. Making them after each strip took most
    // of the time.
    texture.generateMipmaps = generateMipmaps && top + rows === height
    // On the card, rows are counted from the bottom.
    const low = texture.flipY ? height - top - rows : top
    renderer.copyTextureToTexture(cut(top, rows), texture, null, place.set(0, low))
    // A few strips may wait in line. More of them would stop the page for too long.
    if (strip % 4 === 0) await untilIdle(renderer)
    await breathe()
  }
  texture.source.dataReady = true
}

const LOOK_AGAIN_MS = 10

/**
 * Waits until the driver has compiled what `renderer.compile` has given to it. Doesn't wait if the browser can't tell,
 * or if the view ends. Don't use Three's own `compileAsync`: if a view ends in the meantime, it throws an error that
 * nobody can catch.
 */
export async function untilCompiled(renderer: WebGLRenderer): Promise<void> {
  const card = renderer.getContext()
  const parallel = card.getExtension('KHR_parallel_shader_compile')
  if (!parallel) return
  const isCompiling = ({ program }: { readonly program: unknown }) =>
    program instanceof WebGLProgram && !card.getProgramParameter(program, parallel.COMPLETION_STATUS_KHR)
  while (!card.isContextLost() && renderer.info.programs?.some(isCompiling)) await pause(LOOK_AGAIN_MS)
}

/**
 * Adds a group to the view's scene, and brings its things to the card one at a time. `textures` are all the textures
 * that the group's materials use.
 */
export async function uploadScene(
  { renderer, scene, camera }: Pick<View3d, 'renderer' | 'scene' | 'camera'>,
  group: Object3D,
  textures: Iterable<Texture>,
  breathe: Breathe,
): Promise<void> {
  for (const texture of textures) {
    await uploadTexture(renderer, texture, breathe)
    await breathe()
  }
  const things: { thing: Object3D; shown: boolean; culled: boolean }[] = []
  group.traverse((thing) => {
    if ('material' in thing) things.push({ thing, shown: thing.visible, culled: thing.frustumCulled })
  })
  // The driver compiles each thing while it is given the next one.
  for (const { thing } of things) {
    renderer.compile(thing, camera, scene)
    await breathe()
  }
  await untilCompiled(renderer)
  await untilIdle(renderer)
  await breathe()
  for (const { thing } of things) thing.visible = false
  scene.add(group)
  // Hide the canvas, because a browser shows even a single drawn pixel, and the group should not be seen yet.
  const { style } = renderer.domElement
  style.visibility = 'hidden'
  try {
    for (const { thing, shown, culled } of things) {
      thing.visible = true
      thing.frustumCulled = false
      // Drawing a thing for the first time brings it to the card. A single pixel is enough for that.
      renderer.setScissorTest(true)
      renderer.setScissor(0, 0, 1, 1)
      renderer.render(scene, camera)
      renderer.setScissorTest(false)
      thing.visible = shown
      thing.frustumCulled = culled
      await breathe()
    }
  } finally {
    style.visibility = ''
  }
}
