// What the user has typed so far, for all ways to add a wallet, and how each way describes itself.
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
  /** What the user ticked themselves; null while the tick follows what the phrase was used for. */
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
  /** The text of the button that chooses this way; not set if another way leads here. */
  title?: string
  icon?: IconName
  Fields: ComponentType<FieldsProps>
  /**
   * Appears once it is known what the words were used for. Stands below the fields, so that they don't move away from
   * under the finger.
   */
  Found?: ComponentType<FieldsProps>
  /** The text of the button that adds the wallet. */
  action: string
  isReady: (draft: Draft) => boolean
  /**
   * An example of a name, shown in the field for the wallet's name. Not set for a backup file: its wallets have names,
   * so there is no such field.
   */
  nameExample?: string
  add: (draft: Draft, probe: PhraseProbe | null) => Promise<WalletState>
}
