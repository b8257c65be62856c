// The payments that a Twetch account made, and that Twetch may have missed.
import { addressOf } from '#chain/keys/address.ts'
import { pushData, scriptBytes, scriptPushes } from '#chain/scripts/walk.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { TWETCH_LOOK_MAX, TWETCH_TELL_MAX, UNMINED_HEIGHT } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { TwetchAccount } from './standing.ts'

const PAGES_MAX = 4
const PAGE = 100

/** The latest txids at an address with their heights, newest first. */
async function historyOf({ woc }: MasterWallet, address: string): Promise<Map<string, number>> {
  const mined = new Map<string, number>()
  let next: string | null = null
  for (let page = 0; page < PAGES_MAX && mined.size < TWETCH_LOOK_MAX; page++) {
    const { result, nextPageToken } = await woc.addressHistoryPage(address, next, PAGE)
    for (const { tx_hash, height } of result) mined.set(tx_hash, height || UNMINED_HEIGHT)
    next = nextPageToken
    if (!next) break
  }
  const waiting = (await woc.addressUnconfirmed(address)).map((txid) => [txid, UNMINED_HEIGHT] as const)
  return new Map([...new Map([...waiting, ...mined])].slice(0, TWETCH_LOOK_MAX))
}

/** The address of the key that an input shows, or null. */
function signerOf(unlock: string): string | null {
  const script = scriptBytes(unlock)
  const key = scriptPushes(script).findLast(({ len }) => len === 33 || len === 65)
  const bytes = pushData(script, key)
  return bytes && addressOf(bytes)
}

/**
 * The account's own latest payments, oldest first. Leaves out those in which another of the user's wallets took part.
 */
export async function missedPayments(
  wallet: MasterWallet,
  sourceId: string,
  { address, nftAddress }: TwetchAccount,
): Promise<{ looked: number; missed: string[] }> {
  const heights = await historyOf(wallet, address)
  await wallet.woc.rawTxsBulk([...heights.keys()], 'now')
  const missed: string[] = []
  for (const txid of heights.keys()) {
    const transaction = await wallet.woc.rawTx(txid).then(readTxHex, () => null)
    const signers = transaction?.inputs.map(({ unlock }) => signerOf(unlock)) ?? []
    const isAnothers = (signer: string | null) => (wallet.lookupKey(signer ?? '')?.sourceId ?? sourceId) !== sourceId
    if (
      signers.some((signer) => signer !== null && (signer === address || signer === nftAddress)) &&
      !signers.some(isAnothers)
    )
      missed.push(txid)
  }
  const newestFirst = missed.toSorted((a, b) => (heights.get(b) ?? 0) - (heights.get(a) ?? 0))
  return { looked: heights.size, missed: newestFirst.slice(0, TWETCH_TELL_MAX).reverse() }
}
