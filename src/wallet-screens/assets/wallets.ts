import type { WalletSource } from '#common/types/wallet.ts'

const COLOURS = ['#a984e8', '#f26522', '#4fc3b0', '#e0b44c', '#e0645c', '#7aa8f0', '#c77dd4', '#8fbf6a'] as const

/** The name and the colour of each wallet. They tell the wallets apart in lists with pieces of several wallets. */
export interface WalletLook {
  nameOf: (id: string) => string
  colourOf: (id: string) => string | undefined
}

type Sources = readonly Pick<WalletSource, 'id' | 'label'>[]
const looks = new WeakMap<Sources, WalletLook>()

/** Returns the same object each time it gets the same array. */
export function walletLook(sources: Sources): WalletLook {
  const look = looks.get(sources) ?? lookOf(sources)
  looks.set(sources, look)
  return look
}

function lookOf(sources: Sources): WalletLook {
  const places = new Map(sources.map(({ id, label }, at) => [id, { label, colour: COLOURS[at % COLOURS.length] }]))
  return {
    nameOf: (id) => places.get(id)?.label ?? 'Unknown',
    colourOf: (id) => places.get(id)?.colour,
  }
}
