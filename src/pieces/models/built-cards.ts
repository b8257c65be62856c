// Keeps the latest 3D models, for screens that show the same card again.

export const BUILT_CARDS_MAX = 16

interface Built {
  /** The address of the model. `parts` are the addresses of the pictures on it. */
  model: string
  parts: readonly string[]
  /** False if the card's picture could not be loaded: then the next screen builds the card again. */
  isWhole: boolean
}

const built = new Map<string, Built>()

export function builtModel(key: string): string | null {
  const known = built.get(key)
  return known?.isWhole ? known.model : null
}

/**
 * Keeps a model for other screens. If there are too many models, the one that was added first goes, and its addresses
 * are released.
 */
export function keepBuilt(key: string, entry: Built): void {
  // Another screen may still show this card's earlier model, so don't release that yet.
  const before = built.get(key)
  built.set(key, before ? { ...entry, parts: [...entry.parts, before.model, ...before.parts] } : entry)
  for (const [oldest, { model, parts }] of [...built].slice(0, Math.max(0, built.size - BUILT_CARDS_MAX))) {
    for (const url of [model, ...parts]) URL.revokeObjectURL(url)
    built.delete(oldest)
  }
}
