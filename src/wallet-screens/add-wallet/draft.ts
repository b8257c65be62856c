// The state of the "Add a wallet" dialog: what the user has typed, and the ways to add a wallet.
import type { ComponentType } from 'react'
import type { PhraseProbe } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import type { IconName } from '#ui/icon.tsx'

export interface Draft {
  /** The name that the user typed for the wallet. If it is empty, the wallet gets a default name. */
  name: string
  /** The recovery phrase, also that of a Twetch wallet. */
  phrase: string
  passphrase: string
  /**
   * Whether the user ticked this kind of wallet. null if they have not touched the box: it then shows what the phrase
   * was used for.
   */
  asQuenrix: boolean | null
  asYours: boolean | null
  keys: string
  watched: string
  tripcode: string
  /** `file` is the name of the chosen file; null if there is none, for example because the user pasted the text. */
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

/** One of the ways to add a wallet, such as a recovery phrase or a backup file. */
export interface Way {
  /** The text of the button that chooses this way; not set if another way leads here. */
  title?: string
  icon?: IconName
  Fields: ComponentType<FieldsProps>
  /** Shown below the fields once the wallet knows what a phrase was used for. */
  Found?: ComponentType<FieldsProps>
  /** The text of the button that adds the wallet. */
  action: string
  isReady: (draft: Draft) => boolean
  /**
   * An example of a name, shown in the empty name field. Not set for backup files: their wallets already have names, so
   * there is no such field.
   */
  nameExample?: string
  add: (draft: Draft, probe: PhraseProbe | null) => Promise<WalletState>
}
