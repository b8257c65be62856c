// The user's choice of what the map shows. It is stored on the device.
import { pick } from '#common/json.ts'
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

const LAYERS_KEY = 'velmora.layers'
const LOOK_KEY = 'velmora.look'

/**
 * Whether each layer is shown at first: founded and free land, players of the maze, nations, skiers. The buttons have
 * this order.
 */
const DEFAULTS = { land: true, skarn: false, world: true, ski: true }
export type Layer = keyof typeof DEFAULTS
export type Layers = Readonly<Record<Layer, boolean>>
export const LAYERS = Object.keys(DEFAULTS) as readonly Layer[]

/** The land from above, or a grid with a square for each district. */
export type Look = 'sat' | 'grid'

export function storedLayers(): Layers {
  const stored = readStoredJson(LAYERS_KEY)
  const isOn = (layer: Layer): boolean => {
    const kept = pick(stored, layer)
    return typeof kept === 'boolean' ? kept : DEFAULTS[layer]
  }
  return { land: isOn('land'), skarn: isOn('skarn'), world: isOn('world'), ski: isOn('ski') }
}

export const storeLayers = (layers: Layers): boolean => writeStoredJson(LAYERS_KEY, layers)

export const storedLook = (): Look => (readStored(LOOK_KEY) === 'grid' ? 'grid' : 'sat')
export const storeLook = (look: Look): boolean => writeStored(LOOK_KEY, look)
