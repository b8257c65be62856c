// The materials of walls, floors, ceilings, ice and water. Each picture has a material, and a darker one for dark
// districts.
import {
  Color,
  DataTexture,
  type Material,
  MeshBasicMaterial,
  MeshLambertMaterial,
  MeshPhongMaterial,
  NearestFilter,
  RepeatWrapping,
  SRGBColorSpace,
  Texture,
} from 'three'
import { belongings } from '#games/world3d/track.ts'
import { surfacePicture } from './pictures.ts'

/** Surfaces give back more light than falls on them, because the maze would look black on a phone otherwise. */
const GAIN = 1.6
const DIMMED = 0.25
const BUMP = 0.9

/** A shiny layer over the floor: ice or water. */
const SHEETS = {
  ice: { color: 0xd4ecff, opacity: 0.2, shininess: 140, specular: 0xffffff },
  'thick ice': { color: 0xd4ecff, opacity: 0.45, shininess: 140, specular: 0xffffff },
  sea: { color: 0x2a6a8a, opacity: 0.55, shininess: 90, specular: 0x88bbdd },
  mire: { color: 0x3a5a4a, opacity: 0.55, shininess: 90, specular: 0x88bbdd },
  pool: { color: 0x2a5a48, opacity: 0.85, shininess: 90, specular: 0x88bbdd },
}
export type Sheet = keyof typeof SHEETS

interface Options {
  /** How sharp pictures are when seen at an angle: the best that the graphics card can do, but 8 at most. */
  readonly anisotropy: number
  /** Whether surfaces look uneven. This takes too much time on a phone. */
  readonly bumps: boolean
}

type Mapped = MeshLambertMaterial | MeshBasicMaterial

export class Surfaces {
  private readonly own = belongings()
  private readonly materials = new Map<string, Material>()
  private readonly textures = new Map<string, Promise<Texture>>()
  /** Functions that try again to load a picture after a failure, by the key of the material. */
  private readonly again = new Map<string, () => void>()
  private readonly dimmed: Mapped[] = []
  /**
   * A plain picture for all surfaces whose own picture has not loaded yet. Without any picture, the shader would have
   * to be compiled again later.
   */
  private readonly blank: Texture
  private isDimming = true

  constructor(private readonly options: Options) {
    const blank = new DataTexture(new Uint8Array([46, 40, 38, 255]), 1, 1)
    blank.colorSpace = SRGBColorSpace
    blank.needsUpdate = true
    this.blank = this.own.track(blank)
  }

  /**
   * Returns the material of a surface that is lit by the lights in the maze. `away` is the distance from the player in
   * cells: the nearest pictures are loaded first.
   */
  lit(name: string, isDark: boolean, away: number): Material {
    const key = isDark ? `dark ${name}` : name
    return this.known(key, () => {
      const material = new MeshLambertMaterial({ map: this.blank, vertexColors: true })
      if (this.options.bumps) Object.assign(material, { bumpMap: this.blank, bumpScale: BUMP })
      if (isDark) this.dimmed.push(material)
      material.color = this.gain(isDark)
      this.wear(key, material, name, away)
      return material
    })
  }

  /** A surface that shines by itself. */
  glowing(name: string, away: number, light = 1): Material {
    const key = `glowing ${name}`
    return this.known(key, () => {
      const material = new MeshBasicMaterial({ map: this.blank, color: new Color(light, light, light) })
      this.wear(key, material, name, away)
      return material
    })
  }

  sheet(kind: Sheet): Material {
    return this.known(kind, () => new MeshPhongMaterial({ ...SHEETS[kind], transparent: true, depthWrite: false }))
  }

  /** Makes dark districts dark. For night vision, set `on` to false: they are then as bright as others. */
  setDimming(on: boolean): void {
    if (on === this.isDimming) return
    this.isDimming = on
    for (const material of this.dimmed) material.color = this.gain(true)
  }

  end(): void {
    this.own.free()
  }

  private gain(isDark: boolean): Color {
    const gain = isDark && this.isDimming ? GAIN * DIMMED : GAIN
    return new Color(gain, gain, gain)
  }

  private known(key: string, make: () => Material): Material {
    const known = this.materials.get(key)
    const tryAgain = this.again.get(key)
    this.again.delete(key)
    tryAgain?.()
    if (known) return known
    const material = this.own.track(make())
    this.materials.set(key, material)
    return material
  }

  private wear(key: string, material: Mapped, name: string, away: number): void {
    const put = (texture: Texture) => {
      material.map = texture
      if (material instanceof MeshLambertMaterial && material.bumpMap) material.bumpMap = texture
    }
    // If the picture fails to load, the surface stays plain. Loading is tried again when the surface is next needed.
    this.texture(name, away).then(put, () => this.again.set(key, () => this.wear(key, material, name, away)))
  }

  private texture(name: string, away: number): Promise<Texture> {
    const known = this.textures.get(name)
    if (known) return known
    const texture = surfacePicture(name, away).then((picture) => {
      const made = this.own.track(new Texture(picture))
      made.wrapS = made.wrapT = RepeatWrapping
      made.magFilter = NearestFilter
      made.colorSpace = SRGBColorSpace
      made.anisotropy = this.options.anisotropy
      made.needsUpdate = true
      return made
    })
    this.textures.set(name, texture)
    texture.catch(() => this.textures.delete(name))
    return texture
  }
}
