// Encrypts texts so that only the same wallet can open them again, on any device.
import { toHex } from '#common/bytes.ts'
import { type OwnWallet, openLong, sealLong } from './long.ts'
import { hmacOf, openText, type SealingWallet, type SealKey, sealText, tagOf } from './seal.ts'

const ownKey = (name: string): SealKey => ({ protocolID: [2, name], keyID: '1', counterparty: 'self' })

/** Small secrets, for example the chat's settings and casino chips. */
const SELF = ownKey('varnok self')
/**
 * Longer texts that the wallet's apps keep, for example pages of the chat, the library's folders and the user's sites.
 */
const KEPT = ownKey('varnok kept')
/** The assistant's memory. */
const OWN = ownKey('oramel memory')

/** An id for the wallet's sealed secrets at the network. Only the wallet itself can work it out. */
export const selfId = (wallet: SealingWallet): Promise<string> => tagOf(wallet, SELF, 'varnok self')
export const sealForSelf = (wallet: SealingWallet, text: string): Promise<string> =>
  sealText(wallet, SELF, text, 40_000, 'that is too much to seal')
export const openForSelf = (wallet: SealingWallet, box: string): Promise<string> => openText(wallet, SELF, box)

/** 64 hex digits. */
export const keptSalt = async (wallet: SealingWallet): Promise<string> =>
  toHex(await hmacOf(wallet, KEPT, 'varnok kept'))
export const sealKept = (wallet: OwnWallet, text: string): Promise<string> =>
  sealLong(wallet, KEPT, text, 2_000_000, 'that is too much to keep')
export const openKept = (wallet: OwnWallet, box: string): Promise<string> => openLong(wallet, KEPT, box)

export const sealOwn = (wallet: OwnWallet, text: string): Promise<string> => sealLong(wallet, OWN, text)
export const openOwn = (wallet: OwnWallet, box: string): Promise<string> => openLong(wallet, OWN, box)
