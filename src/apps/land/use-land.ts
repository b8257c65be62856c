// Gives the components in the land's window access to its state.
import { createContext, useContext, useSyncExternalStore } from 'react'
import type { Facts } from './data/facts.ts'
import type { LandData } from './data/land-data.ts'
import type { Store } from './data/store.ts'
import type { Founding } from './deeds/founding.ts'
import type { OwnDeeds } from './deeds/own-deeds.ts'
import type { LandMap } from './map/land-map.ts'
import type { Market } from './market/market.ts'

export interface Land {
  readonly data: LandData
  readonly map: LandMap
  readonly own: OwnDeeds
  readonly founding: Founding
  readonly market: Market
}

export const LandContext = createContext<Land | null>(null)

export function useLand(): Land {
  const land = useContext(LandContext)
  if (!land) throw new Error('Only inside the land.')
  return land
}

export const useStore = <State extends object>({ subscribe, now }: Pick<Store<State>, 'subscribe' | 'now'>): State =>
  useSyncExternalStore(subscribe, now)

export const useFacts = (): Facts => useStore(useLand().data)
