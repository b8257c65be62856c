// Draws many upright pictures together, such as torches, loot, foes and smoke. Call `show` for each picture in every
// frame.
import {
  DataTexture,
  DynamicDrawUsage,
  Float32BufferAttribute,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  LinearFilter,
  Mesh,
  NearestFilter,
  ShaderMaterial,
  SRGBColorSpace,
  Texture,
  UniformsLib,
  UniformsUtils,
  Vector2,
  type WebGLRenderer,
} from 'three'
import { spritePicture } from '#games/pixels/atlas.ts'

const MOST = 600
/**
 * How many numbers describe a picture: its position (3), its part of the texture (4), width, height, brightness, the
 * direction along its wall (2), how red it is, and its opacity.
 */
const FIELDS = 14
const SHEET_WIDTH = 2048
const SHEET_HEIGHT = 2048
const GAP = 2

const VERTEX = /* glsl */ `
  attribute vec3 place;
  attribute vec4 picture;
  attribute vec3 form;
  attribute vec2 along;
  attribute vec2 state;
  varying vec2 spot;
  varying float light;
  varying vec2 how;
  #include <fog_pars_vertex>
  void main() {
    // A figure with no direction of its own turns to the camera, but stays upright.
    vec2 side = dot(along, along) > 0.5 ? along : normalize(vec2(viewMatrix[0][0], viewMatrix[2][0]));
    vec3 at = place + vec3(side.x, 0.0, side.y) * position.x * form.x;
    at.y += (position.y + 0.5) * form.y;
    vec4 mvPosition = viewMatrix * vec4(at, 1.0);
    gl_Position = projectionMatrix * mvPosition;
    spot = picture.xy + (position.xy + 0.5) * picture.zw;
    light = form.z;
    how = state;
    #include <fog_vertex>
  }`

const FRAGMENT = /* glsl */ `
  uniform sampler2D map;
  varying vec2 spot;
  varying float light;
  varying vec2 how;
  #include <fog_pars_fragment>
  void main() {
    vec4 color = texture2D(map, spot);
    // A figure that fades out loses its pixels one by one.
    vec2 pixel = floor(spot * ${SHEET_WIDTH}.0);
    float grain = fract(43758.5453 * sin(dot(pixel, vec2(12.9898, 78.233))));
    if (color.a < 0.5 || grain >= how.y) discard;
    gl_FragColor = vec4(color.rgb * light * mix(vec3(1.0), vec3(1.0, 0.4, 0.4), how.x), 1.0);
    #include <colorspace_fragment>
    #include <fog_fragment>
  }`

interface Slot {
  /** The picture's part of the texture, as fractions of the texture from its lower left corner. */
  readonly u: number
  readonly v: number
  readonly w: number
  readonly h: number
  /** The picture's width divided by its height. */
  readonly ratio: number
}

/**
 * A texture that contains all pictures in use, so that they don't have to be sent to the graphics card in each frame.
 */
class Sheet {
  readonly texture = new DataTexture(null, SHEET_WIDTH, SHEET_HEIGHT)
  private readonly slots = new Map<string | HTMLCanvasElement, Slot>()
  private readonly place = new Vector2()
  private readonly forget = () => this.slots.clear()
  private x = 0
  private y = 0
  private row = 0
  private isFull = false

  constructor(private readonly renderer: WebGLRenderer) {
    const { texture } = this
    texture.magFilter = NearestFilter
    texture.minFilter = LinearFilter
    texture.colorSpace = SRGBColorSpace
    texture.flipY = true
    // Reserves memory on the graphics card, without sending any pixels yet.
    texture.source.dataReady = false
    texture.needsUpdate = true
    // A phone may clear the graphics card's memory while the app is in the background. Then add the pictures again.
    renderer.domElement.addEventListener('webglcontextrestored', this.forget)
  }

  /** Returns a picture's part of the texture. Returns null if the picture has not loaded, or if the texture is full. */
  slot(name: string | HTMLCanvasElement): Slot | null {
    const known = this.slots.get(name)
    if (known) return known
    const picture = typeof name === 'string' ? spritePicture(name) : name
    return picture && this.lay(name, picture)
  }

  /**
   * Call this before each frame. If the texture is full, it is emptied, and the pictures still in use are added again.
   */
  begin(): void {
    if (!this.isFull) return
    this.isFull = false
    this.slots.clear()
    this.x = this.y = this.row = 0
  }

  private lay(name: string | HTMLCanvasElement, picture: HTMLCanvasElement): Slot | null {
    const { width, height } = picture
    if (this.x + width > SHEET_WIDTH) {
      this.x = 0
      this.y += this.row + GAP
      this.row = 0
    }
    if (this.y + height > SHEET_HEIGHT) {
      this.isFull = true
      return null
    }
    const { x, y } = this
    this.renderer.copyTextureToTexture(new Texture(picture), this.texture, null, this.place.set(x, y))
    const w = width / SHEET_WIDTH
    const h = height / SHEET_HEIGHT
    const slot = { u: x / SHEET_WIDTH, v: y / SHEET_HEIGHT, w, h, ratio: width / height }
    this.slots.set(name, slot)
    this.x += width + GAP
    this.row = Math.max(this.row, height)
    return slot
  }

  end(): void {
    this.renderer.domElement.removeEventListener('webglcontextrestored', this.forget)
    this.texture.dispose()
  }
}

export class Billboards {
  readonly mesh: Mesh
  private readonly sheet: Sheet
  private readonly data = new Float32Array(MOST * FIELDS)
  private readonly buffer = new InstancedInterleavedBuffer(this.data, FIELDS)
  private readonly geometry = new InstancedBufferGeometry()
  private readonly material: ShaderMaterial
  private count = 0

  constructor(renderer: WebGLRenderer) {
    this.sheet = new Sheet(renderer)
    const { geometry, buffer } = this
    buffer.setUsage(DynamicDrawUsage)
    const square = [-0.5, -0.5, 0, 0.5, -0.5, 0, 0.5, 0.5, 0, -0.5, 0.5, 0]
    geometry.setAttribute('position', new Float32BufferAttribute(square, 3))
    geometry.setIndex([0, 1, 2, 0, 2, 3])
    geometry.setAttribute('place', new InterleavedBufferAttribute(buffer, 3, 0))
    geometry.setAttribute('picture', new InterleavedBufferAttribute(buffer, 4, 3))
    geometry.setAttribute('form', new InterleavedBufferAttribute(buffer, 3, 7))
    geometry.setAttribute('along', new InterleavedBufferAttribute(buffer, 2, 10))
    geometry.setAttribute('state', new InterleavedBufferAttribute(buffer, 2, 12))
    this.material = new ShaderMaterial({
      uniforms: UniformsUtils.merge([UniformsLib.fog, { map: { value: null } }]),
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      fog: true,
      side: 2,
    })
    // `merge` copies values, but the texture must not be a copy. So it is set here.
    if (this.material.uniforms.map) this.material.uniforms.map.value = this.sheet.texture
    this.mesh = new Mesh(geometry, this.material)
    this.mesh.frustumCulled = false
  }

  /** Call this at the beginning of a frame. */
  clear(): void {
    this.count = 0
    this.sheet.begin()
  }

  /**
   * Shows a picture in this frame. `y` is the height of its lower edge. For a picture on a wall, `ax` and `az` are the
   * direction along the wall.
   */
  show(
    name: string | HTMLCanvasElement,
    x: number,
    y: number,
    z: number,
    tall: number,
    light = 1,
    isMirrored = false,
    ax = 0,
    az = 0,
    red = 0,
    fade = 1,
  ): void {
    const slot = this.sheet.slot(name)
    if (!slot || this.count === MOST) return
    const { data } = this
    let at = this.count * FIELDS
    data[at++] = x
    data[at++] = y
    data[at++] = z
    data[at++] = isMirrored ? slot.u + slot.w : slot.u
    data[at++] = slot.v
    data[at++] = isMirrored ? -slot.w : slot.w
    data[at++] = slot.h
    data[at++] = tall * slot.ratio
    data[at++] = tall
    data[at++] = light
    data[at++] = ax
    data[at++] = az
    data[at++] = red
    data[at] = fade
    this.count++
  }

  /** Call this at the end of a frame. */
  send(): void {
    this.geometry.instanceCount = this.count
    this.buffer.needsUpdate = true
  }

  end(): void {
    this.geometry.dispose()
    this.material.dispose()
    this.sheet.end()
  }
}
