// What the wallet holds, and what it is reading now.
import type { ReadingStatus } from '#common/types/reading.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { readingTracker } from '../reading/reading.ts'
import { requireWallet } from '../session.ts'

export const state = async (): Promise<WalletState> => requireWallet().state()

export const readingNow = async (): Promise<ReadingStatus | null> => readingTracker.current()
