// Brings a scene to the graphics card in small steps: textures in strips, shaders and shapes one by one. If everything went
// with the first picture, a phone would not react for a second.
import { type CanvasTexture, type Object3D, type Texture, Vector2, type WebGLRenderer } from 'three'
import { type Breathe, pause } from '#common/clock.ts'
import { paintedTexture } from './painting.ts'
import type { View3d } from './view.ts'

const STRIP = 128
/** Painted textures with at least this many pixels are brought over in strips, all others in one piece. */
const LARGE = 1024 * 1024

const isPainted = (texture: Texture): texture is CanvasTexture => 'isCanvasTexture' in texture

async function uploadTexture(renderer: WebGLRenderer, texture: Texture, breathe: Breathe): Promise<void> {
  if (!isPainted(texture) || texture.image.width * texture.image.height < LARGE) {
    renderer.initTexture(texture)
    return
  }
  const { width, height } = texture.image
  // This only reserves the room for the texture on the card.
  texture.source.dataReady = false
  renderer.initTexture(texture)
  const place = new Vector2()
  const { generateMipmaps } = texture
  for (let top = 0; top < height; top += STRIP) {
    const high = Math.min(STRIP, height - top)
    // Make the smaller versions of the texture only once, after the last strip. Making them after each strip took most of the time.
    texture.generateMipmaps = generateMipmaps && top + high === height
    const strip = paintedTexture(width, high, (pen) => pen.drawImage(texture.image, 0, -top))
    // On the card, rows are counted from the bottom.
    renderer.copyTextureToTexture(strip, texture, null, place.set(0, height - top - high))
    await breathe()
  }
  texture.source.dataReady = true
}

const LOOK_AGAIN_MS = 10

/**
 * Waits until the driver has compiled what `renderer.compile` has given to it. Doesn't wait if the browser can't tell, or if
 * the view ends. Don't use Three's own `compileAsync`: if a view ends in the meantime, it throws an error that nobody can
 * catch.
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
 * Adds a group to the view's scene, and brings its things to the card one at a time, after the `textures`. Any other texture
 * goes along with the first thing that uses it.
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
  // This doesn't wait for the driver, which goes on compiling in the background.
  for (const { thing } of things) {
    renderer.compile(thing, camera, scene)
    await breathe()
  }
  await untilCompiled(renderer)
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
