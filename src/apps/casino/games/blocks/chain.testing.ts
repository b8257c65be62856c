// The local network's chain, asked without a server. A test chooses each block's hash, so it knows how every race and
// draw ends.
import { useRequest as answerRequests } from '#common/request.ts'
import { Ledger } from '../../../../../network/ledger/ledger.ts'
import { answerer } from '../../../../../network/service.ts'
import { headerRoutes } from '../../../../../network/services/explorer/chain.ts'

/** 5 → "00…05". */
export const hashOf = (n: number): string => n.toString(16).padStart(64, '0')

export function startChain() {
  const main = new Ledger('main', { emptyBlocks: 1000 })
  const headerHashes = new Map([[main.tip.height, hashOf(0)]])
  const answer = answerer(headerRoutes({ main, headerHashes }))
  const chain = {
    /** Set this to make the chain unreachable. */
    isDown: false,
    get height() {
      return main.tip.height
    },
    /** Adds the next block, with `hashOf(hash)` as its hash. */
    mine(hash: number) {
      main.mine()
      headerHashes.set(main.tip.height, hashOf(hash))
    },
    /** Replaces the block at this height with another. */
    replace: (height: number, hash: number) => void headerHashes.set(height, hashOf(hash)),
  }
  answerRequests(async (url, init) => {
    const path = new URL(url).pathname.split('/main')[1]
    if (chain.isDown || !path) return new Response('', { status: 503 })
    return answer(new Request(url, { method: init?.method ?? 'GET' }), path, {})
  })
  return chain
}
