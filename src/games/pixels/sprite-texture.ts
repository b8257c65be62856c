import { CanvasTexture, NearestFilter, SRGBColorSpace, type Texture } from 'three'
import { forAll } from '../world3d/track.ts'
import { spritePicture } from './atlas.ts'

interface SpriteTexture {
  readonly map: Texture
  /** Width divided by height. */
  readonly ratio: number
}

/** By the sprite's name; they stay for the page's life. */
const textures = new Map<string, SpriteTexture>()

/** A picture of the atlas for a 3D scene, made once for all; null while its sheet loads (ask again with the next frame). */
export function spriteTexture(name: string): SpriteTexture | null {
  const known = textures.get(name)
  const picture = known ? null : spritePicture(name)
  if (!picture) return known ?? null
  const map = forAll(new CanvasTexture(picture))
  map.magFilter = NearestFilter
  map.colorSpace = SRGBColorSpace
  const made = { map, ratio: picture.width / picture.height }
  textures.set(name, made)
  return made
}
