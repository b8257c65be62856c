// Where the market keeps what is not finished yet. The app can check this cheaply, without loading the rest of the market.
import { readStored } from '#common/storage/storage.ts'

export const PURCHASES_KEY = 'quenrix.market.purchases.v1'
export const UNSIGNED_KEY = 'quenrix.market.escrow.v1'

const isFilled = (key: string): boolean => !['[]', null].includes(readStored(key))

/** Whether a purchase or an escrow waits to be finished. */
export const isSomethingOpen = (): boolean => isFilled(PURCHASES_KEY) || isFilled(UNSIGNED_KEY)
