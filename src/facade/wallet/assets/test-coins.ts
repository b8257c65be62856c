// Coins of the test network. Each export is a member of the wallet group.
import type { WalletState } from '#common/types/wallet.ts'
import { changesOf } from '../../changes.ts'
import { runAndSave, runWithState } from '../with-state.ts'

export const testCoins = (sourceId: string) => runAndSave('test coins', (engine) => engine.testCoins(sourceId))

export const findTestCoins = (): Promise<WalletState> =>
  runAndSave('test coins', async (engine) => {
    await engine.findTestCoins({ force: true, onUpdate: changesOf(engine) })
    return engine.state()
  })

export const sendTestCoins = (sourceId: string, to: string, satoshis?: number | null) =>
  runWithState('test send', (engine) => engine.sendTestCoins(sourceId, to, satoshis ?? null))
