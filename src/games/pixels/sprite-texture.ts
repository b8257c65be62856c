import { CanvasTexture, NearestFilter, SRGBColorSpace, type Texture } from 'three'
import { forAll } from '../world3d/track.ts'
import { spritePicture } from './atlas.ts'

interface SpriteTexture {
  readonly map: Texture
  /** Width divided by height. */
  readonly ratio: number
}

/** The textures that have been made, by the sprite's name. They are kept until the page is closed. */
const textures = new Map<string, SpriteTexture>()

/**
 * Returns a picture of the atlas as a texture that all scenes share; null if there is no such picture. Also returns
 * null until the sheet has loaded, so ask again with the next frame.
 */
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
