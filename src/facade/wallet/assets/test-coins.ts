// Coins of the test network. Each export is a member of the wallet group.
import type { WalletState } from '#common/types/wallet.ts'
import { changesOf } from '../../changes.ts'
import { paid, saved } from '../with-state.ts'

export const testCoins = (sourceId: string) => saved('test coins', (engine) => engine.testCoins(sourceId))

export const findTestCoins = (): Promise<WalletState> =>
  saved('test coins', async (engine) => {
    await engine.findTestCoins({ force: true, onUpdate: changesOf(engine) })
    return engine.state()
  })

export const sendTestCoins = (sourceId: string, to: string, satoshis?: number | null) =>
  paid('test send', (engine) => engine.sendTestCoins(sourceId, to, satoshis ?? null))
