// For the tests of this folder.
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { Network } from '../../../network/open.ts'

/** The miners take payments and nobody says so, until the returned function is called. */
export function loseAnswers(network: Network, { woc }: MasterWallet): () => void {
  const { txKnown, broadcast } = woc
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  woc.txKnown = async () => null
  woc.broadcast = async () => {
    throw new TypeError('fetch failed')
  }
  return () => {
    for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, null)
    Object.assign(woc, { txKnown, broadcast })
  }
}
