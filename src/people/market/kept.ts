// The storage keys for unfinished business on the market. The app can check them without loading the whole market.
import { readStored } from '#common/storage/storage.ts'

export const PURCHASES_KEY = 'quenrix.market.purchases.v1'
export const UNSIGNED_KEY = 'quenrix.market.escrow.v1'

const isFilled = (key: string): boolean => !['[]', null].includes(readStored(key))

/** Whether a purchase or an escrow signature is still unfinished. */
export const isSomethingOpen = (): boolean => isFilled(PURCHASES_KEY) || isFilled(UNSIGNED_KEY)
