// What all parts of the home screen get from the desktop.
import { createContext, useContext } from 'react'
import type { LookSettings } from '#common/types/look.ts'
import type { Opener } from '../windows/window.ts'
import type { Catalogue } from './catalogue/catalogue.ts'

export interface HomeDesk {
  readonly look: LookSettings
  readonly phone: boolean
  readonly opener: Opener
  readonly catalogue: Catalogue
  /** The satoshis in all wallets together; null while this is not known. */
  readonly money: number | null
  /** How much is unread, by the app's id. */
  readonly unread: Readonly<Record<string, number>>
  /** Whether the user may pick the featured apps for everybody. */
  readonly isFeaturer: boolean
  onWallet(): void
}

const Desk = createContext<HomeDesk | null>(null)

export const HomeDeskProvider = Desk.Provider

export function useDesk(): HomeDesk {
  const desk = useContext(Desk)
  if (!desk) throw new Error('A part of the home stands outside of it.')
  return desk
}
