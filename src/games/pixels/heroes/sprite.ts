// A hero in a 3D scene: a sprite that faces the camera and is recoloured by the graphics card.
import {
  type ColorRepresentation,
  LinearMipmapLinearFilter,
  NearestFilter,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  Texture,
  Vector4,
} from 'three'
import { forAll } from '../../world3d/track.ts'
import { HERO_FRAMES, HERO_SHEET_SIZE } from './frames.ts'
import type { HeroLook, Paint } from './looks.ts'
import { SHEET_BRIGHTNESS } from './recolour.ts'
import { loadHeroSheets } from './sheets.ts'

/**
 * Does the same as `recolour.ts`, on the graphics card. Each colour is hue, saturation, brightness and a fourth number,
 * which is 0 if the part keeps the sheet's own colour.
 */
const RECOLOUR = /* glsl */ `
uniform sampler2D heroParts;
uniform vec4 heroShirt;
uniform vec4 heroHair;
uniform vec4 heroLegs;
uniform vec4 heroEyes;

vec3 heroHsv(float hue, float saturation, float value) {
  vec3 k = mod(vec3(5.0, 3.0, 1.0) + 6.0 * hue, 6.0);
  return value - value * saturation * clamp(min(k, 4.0 - k), 0.0, 1.0);
}
vec3 heroCloth(vec3 colour, vec4 paint, float bright, float own, float weight) {
  if (paint.w < 0.5 || weight <= 0.0) return colour;
  float lit = paint.z * bright / own;
  return mix(colour, heroHsv(paint.x, paint.y * (1.0 - smoothstep(0.9, 1.25, lit)), min(1.0, lit)), weight);
}
vec3 heroColour(vec3 linearColour, vec4 parts) {
  vec3 drawn = mix(linearColour * 12.92, 1.055 * pow(linearColour, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, linearColour));
  float bright = max(drawn.r, max(drawn.g, drawn.b));
  vec3 colour = heroCloth(drawn, heroShirt, bright, ${SHEET_BRIGHTNESS.shirt}, parts.r);
  colour = heroCloth(colour, heroHair, bright, ${SHEET_BRIGHTNESS.hair}, parts.g);
  colour = heroCloth(colour, heroLegs, bright, ${SHEET_BRIGHTNESS.legs}, parts.b);
  if (heroEyes.w > 0.5) {
    float own = bright > 0.0 ? (bright - min(drawn.r, min(drawn.g, drawn.b))) / bright : 0.0;
    vec3 eyes = heroEyes.z > 0.5
      ? heroHsv(heroEyes.x, 0.85, min(1.0, bright * 0.4 + 0.75))
      : heroHsv(heroEyes.x, clamp(own * heroEyes.y / 0.13, 0.0, 1.0), bright);
    colour = mix(colour, eyes, 1.0 - parts.a);
  }
  return mix(colour / 12.92, pow((colour + 0.055) / 1.055, vec3(2.4)), step(0.04045, colour));
}
`

/**
 * Replaces three's own map step in the fragment shader. Both sheets are read at the same vMapUv,
 * so the repeat and offset that pick a frame also apply to the mask. Multiplying into diffuseColor
 * keeps the colour set by tint().
 */
const MAP = /* glsl */ `
vec4 heroDrawn = texture2D(map, vMapUv);
heroDrawn.rgb = heroColour(heroDrawn.rgb, texture2D(heroParts, vMapUv));
diffuseColor *= heroDrawn;
`

/** The sheets as textures; undefined until the pictures have loaded. */
let textures: { colours: Texture; parts: Texture } | undefined

/**
 * Asks for the sheets at each call, so a call after a failed load can start the next try. Once the
 * two textures exist, the same pair is returned.
 */
function sheetTextures() {
  const { colours, parts } = loadHeroSheets()
  if (textures || !colours || !parts) return textures
  const texture = (picture: HTMLImageElement) => {
    const made = forAll(new Texture(picture))
    made.magFilter = NearestFilter
    made.minFilter = LinearMipmapLinearFilter
    made.needsUpdate = true
    return made
  }
  textures = { colours: texture(colours), parts: texture(parts) }
  // Only the drawing is decoded from sRGB to linear, which heroColour expects. The mask holds
  // weights: a byte of 128 must arrive as about 0.5, not as the 0.22 that decoding would give.
  textures.colours.colorSpace = SRGBColorSpace
  return textures
}

/**
 * Changes the vector in place, because the shader's uniforms refer to this same object. A hue of
 * 210 degrees becomes 0.583. Without a paint the fourth number is 0, and the shader leaves that
 * part as drawn.
 */
const setPaint = (uniform: Vector4, paint: Paint) => {
  if (paint) uniform.set(paint[0] / 360, paint[1], paint[2], 1)
  else uniform.set(0, 0, 0, 0)
}

class HeroSprite {
  readonly sprite: Sprite
  private readonly material = new SpriteMaterial({ alphaTest: 0.5 })
  private readonly paints = { shirt: new Vector4(), hair: new Vector4(), legs: new Vector4(), eyes: new Vector4() }
  private shown = { frame: '', mirror: false, stretch: 1 }

  constructor(look: HeroLook) {
    this.look(look)
    this.sprite = new Sprite(this.material)
    // Hidden until show() has a picture, since a material without a map would draw a plain square.
    this.sprite.visible = false
    loadHeroSheets()
  }

  /** Shows a frame of the sheet. Does nothing until the sheets have loaded. */
  show(frame: string, mirror = false, stretch = 1) {
    const window = this.window()
    const rect = HERO_FRAMES.get(frame)
    // Leaves before `shown` changes, so the same call takes effect once the sheets are there. An
    // unknown frame keeps the former picture.
    if (!window || !rect) return
    const { shown, sprite } = this
    sprite.visible = true
    if (frame === shown.frame && mirror === shown.mirror && stretch === shown.stretch) return
    Object.assign(shown, { frame, mirror, stretch })
    const { w: wide, h: high } = HERO_SHEET_SIZE
    const { x, y, w, h, anchorX, anchorY, scale } = rect
    // A negative repeat reads the frame from right to left, so the offset must then be its right
    // edge. With a sheet 1000 wide, x 200 and w 50, the mirrored window starts at 0.25 and runs
    // back to 0.2.
    window.repeat.set((mirror ? -w : w) / wide, h / high)
    // Frames count y from the top, textures from the bottom. With a sheet 400 high, y 100 and h
    // 80, the offset is 1 - 180 / 400 = 0.55.
    window.offset.set((mirror ? x + w : x) / wide, 1 - (y + h) / high)
    sprite.center.set(mirror ? 1 - anchorX / w : anchorX / w, (h - anchorY) / h)
    sprite.scale.set(w * scale, h * scale * stretch, 1)
  }

  look({ shirt, hair, legs, eyes }: HeroLook) {
    setPaint(this.paints.shirt, shirt.paint)
    setPaint(this.paints.hair, hair.paint)
    setPaint(this.paints.legs, legs.paint)
    setPaint(this.paints.eyes, eyes.paint)
  }

  tint(colour: ColorRepresentation) {
    this.material.color.set(colour)
  }

  /**
   * Frees this sprite's clone of the sheet and its material. The shared pair in `textures` stays
   * for the other heroes.
   */
  dispose() {
    this.sprite.removeFromParent()
    this.material.map?.dispose()
    this.material.dispose()
  }

  /**
   * Returns the sprite's own texture, which shows one part of the sheet; null until the sheets have loaded. All sprites
   * share one copy of the sheet on the graphics card.
   */
  private window(): Texture | null {
    const { material, paints } = this
    const sheet = sheetTextures()
    if (material.map || !sheet) return material.map
    // Repeat and offset belong to the texture, so each sprite needs its own clone to show a
    // different frame.
    material.map = sheet.colours.clone()
    material.onBeforeCompile = (shader) => {
      // The uniforms get the vectors themselves, so a later look() changes the colours without a
      // new shader.
      Object.assign(shader.uniforms, {
        heroParts: { value: sheet.parts },
        heroShirt: { value: paints.shirt },
        heroHair: { value: paints.hair },
        heroLegs: { value: paints.legs },
        heroEyes: { value: paints.eyes },
      })
      // The helper functions must stand before main, which calls heroColour. Both replacements
      // depend on the exact text of three's shader.
      shader.fragmentShader = shader.fragmentShader
        .replace('void main() {', `${RECOLOUR}\nvoid main() {`)
        .replace('#include <map_fragment>', MAP)
    }
    // The shader text is the same for each hero and only the uniforms differ, so one key lets them
    // share a compiled program.
    material.customProgramCacheKey = () => 'hero-1'
    material.needsUpdate = true
    return material.map
  }
}

export const createHeroSprite = (look: HeroLook): HeroSprite => new HeroSprite(look)
