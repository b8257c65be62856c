// What people do with the wallets inside their app.
import { one, type Steps, somebody, someWallet } from '../run.testing.ts'

const SEALED_TEXT = 'abcdefghijklmnopqrstuvwxyz012345'

/** After this step, the wallet may miss some of what it holds: it only knows what the services list. */
export const FORGETS = 'a wallet is removed and comes back from its file'

export const WALLETS: Steps = {
  'money moves to the wallet in front': (run) => {
    const { wallet, sourceId } = someWallet(run)
    return wallet.migrateSource(sourceId)
  },
  'pieces move to the wallet in front, or gather in theirs': (run) => {
    const { wallet, sourceId } = someWallet(run)
    return run.next(2) === 0 ? wallet.migrateAssets(sourceId) : wallet.gather(sourceId)
  },
  'one posts from the pocket': async (run) => {
    const { wallet } = somebody(run)
    const { address } = await wallet.voidPocket()
    // In half of the cases the pocket gets fresh money straight from the ledger. The refresh that
    // follows lets the wallet see it before it posts.
    if (run.next(2) === 0) run.network.main.pay(address, 2_000)
    await wallet.refresh()
    await wallet.postVoid('b', SEALED_TEXT)
  },
  'the pocket is emptied': (run) => {
    const { wallet, sourceId } = someWallet(run)
    return wallet.pocketMove({ to: sourceId, coins: true, pieces: true, bsv: true })
  },
  'another wallet comes to the front': async (run) => {
    const { wallet } = somebody(run)
    const identity = one(run, wallet.identities())
    if (identity) wallet.setIdentitySource(identity.sourceId)
  },
  'settings change': async (run) => {
    // Called once for each setting, so the three change independently and all eight combinations
    // can occur.
    const coin = () => run.next(2) === 0
    somebody(run).wallet.updateSettings({
      spendFromAllWallets: coin(),
      funnelToNative: coin(),
      fixedReceiveAddress: coin(),
    })
  },
  [FORGETS]: async (run) => {
    const { wallet, sourceId } = someWallet(run)
    // Has to be made before the source is removed. As a string, it can't change along with the
    // wallet afterwards.
    const file = JSON.stringify(wallet.backupFile([sourceId]))
    wallet.removeSource(sourceId)
    // Reads the chain while the source is absent. A failure is ignored, because stopping here
    // would leave the source removed for good. The refresh after the restore isn't guarded, so its
    // failure reaches the caller.
    await wallet.refresh().catch(() => {})
    await wallet.restoreBackup(file)
    await wallet.refresh()
  },
  'a wallet is searched again': (run) => {
    const { wallet, sourceId } = someWallet(run)
    return wallet.rescan(sourceId)
  },
}
