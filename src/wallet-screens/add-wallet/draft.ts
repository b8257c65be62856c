// What the user has typed so far, whichever way they add a wallet, and what each way says of itself.
import type { ComponentType } from 'react'
import type { PhraseProbe } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import type { IconName } from '#ui/icon.tsx'

export interface Draft {
  /** The wallet's name; empty for the usual one. */
  name: string
  /** Shared by all ways that take words. */
  phrase: string
  passphrase: string
  /** The user's own tick; null while it follows what the phrase was used for. */
  asQuenrix: boolean | null
  asYours: boolean | null
  keys: string
  watched: string
  tripcode: string
  /** `file` is null for a pasted text. */
  yours: { file: string | null; text: string }
  file: { name: string; text: string } | null
  filePassword: string
  newPhrase: string | null
  written: boolean
}

export const EMPTY_DRAFT: Draft = {
  name: '',
  phrase: '',
  passphrase: '',
  asQuenrix: null,
  asYours: null,
  keys: '',
  watched: '',
  tripcode: '',
  yours: { file: null, text: '' },
  file: null,
  filePassword: '',
  newPhrase: null,
  written: false,
}

export interface FieldsProps {
  draft: Draft
  change: (part: Partial<Draft>) => void
  /** What the typed phrase was used for, once that is known. */
  probe: PhraseProbe | null
  go: (way: WayId) => void
}

export type WayId = 'yours' | 'twetch' | 'file' | 'phrase' | 'key' | 'watch' | 'fresh' | 'tripcode'

/** One way to add a wallet. */
export interface Way {
  /** Its button in the row; none for a way that another one leads to. */
  title?: string
  icon?: IconName
  Fields: ComponentType<FieldsProps>
  /** What comes by itself once the words are known. It stands below the fields, which must not move away from under the finger. */
  Found?: ComponentType<FieldsProps>
  /** The button that adds it. */
  action: string
  isReady: (draft: Draft) => boolean
  /** What the wallet is called without a name, as the name's field shows it; none when a file names it. */
  nameExample?: string
  add: (draft: Draft, probe: PhraseProbe | null) => Promise<WalletState>
}
