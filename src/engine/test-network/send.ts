// Sends test coins. The same keys may hold real money, so each coin must first be proven to be a test coin.
import { LockingScript, Transaction } from '@bsv/sdk'
import { hashOfAddress } from '#chain/keys/address.ts'
import { testAddressHash } from '#chain/keys/test-address.ts'
import { outputSatoshis, settleChange } from '#chain/payments/fee.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { sameBytes } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import type { TestCoin } from '#common/types/facade-assets.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keyAt } from '../payments/coin-keys.ts'

const FEE_PER_KB = 500
/**
 * Headroom added to a part payment when coins are chosen, so that the fee has something to come
 * from besides the amount itself.
 */
const SATS_LEFT_FOR_FEE = 2_000

/** Pays an address of the test network. Sends everything if the amount is null or covers all that the wallet holds. */
export async function sendTestCoins(
  wallet: MasterWallet,
  sourceId: string,
  to: string,
  amount: number | null,
): Promise<{ txid: string; fee: number; sent: number }> {
  // Surrounding spaces are allowed. A null hash means the text is no test address, and that is
  // refused before the network is asked anything.
  const receiver = testAddressHash(to.trim())
  if (!receiver) throw new Failure('invalid', 'That is not an address on the test network (one starting with m or n).')
  if (!wallet.material.has(sourceId)) throw new Failure('not-found', 'No key material for that wallet.')
  const { satoshis: held, coins } = await wallet.testCoins(sourceId)
  if (coins.length === 0) throw new Failure('short-of-coins', 'This wallet holds no test BSV.')
  // An amount equal to the holdings also counts as everything, because nothing would be left for
  // the fee; the receiver then gets the total less the fee. 0, -5, 1.5 and NaN fall through to the
  // check below when they are under the total.
  const everything = amount === null || amount >= held
  if (!everything && !(Number.isSafeInteger(amount) && amount > 0))
    throw new Failure('invalid', 'Enter a whole number of test sats above zero.')

  const chosen = everything ? coins : chooseFor(coins, amount + SATS_LEFT_FOR_FEE)
  const payment = new Transaction()
  // Runs before any input is added or signed. It also supplies the parent transactions that the
  // inputs need.
  const sources = await provenTestCoins(wallet, chosen)
  for (const [{ vout, path }, sourceTransaction] of sources)
    payment.addInput({
      sourceTransaction,
      sourceOutputIndex: vout,
      sequence: 0xffffffff,
      unlockingScriptTemplate: unlockerFor(keyAt(wallet, { sourceId, path })),
    })
  const lockTo = (hash: Uint8Array) => LockingScript.fromBinary(p2pkhOfHash(hash))
  // Change goes back to the address of the first chosen coin, which is the largest one in a part
  // payment.
  const home = testAddressHash(chosen[0]?.address ?? '') ?? receiver
  if (!everything) payment.addOutput({ lockingScript: lockTo(receiver), satoshis: amount })
  // Order matters here: in a part payment the receiver is output 0 and the change output 1. When
  // everything is sent, the receiver's output is itself the change output and stands at 0, so it
  // takes whatever the fee leaves.
  payment.addOutput({ lockingScript: lockTo(everything ? receiver : home), change: true })
  // Must come before signing, since the signatures cover the output amounts that this step sets.
  await settle(payment)
  await payment.sign()

  const sent = payment.outputs[0]?.satoshis ?? 0
  // If the explorer answers with an empty id, the transaction's own id is returned.
  const txid = (await wallet.testChain().broadcast(payment.toHex())) || payment.id('hex')
  const spent = chosen.reduce((sum, { satoshis }) => sum + satoshis, 0)
  const change = everything ? 0 : (payment.outputs[1]?.satoshis ?? 0)
  const source = wallet.sources.find(({ id }) => id === sourceId)
  // Keeps the noted balance right without asking again. With 20,000 held, a coin of 11,000 spent
  // and 5,000 sent, the change is 6,000 less the fee, which leaves 15,000 less the fee.
  if (source) source.testnet = { satoshis: Math.max(0, held - spent + change), checkedAt: now() }
  return { txid, fee: spent - outputSatoshis(payment), sent }
}

/** The largest coins first, until they hold enough. */
function chooseFor(coins: readonly TestCoin[], wanted: number): TestCoin[] {
  const chosen: TestCoin[] = []
  let sum = 0
  for (const coin of coins.toSorted((a, b) => b.satoshis - a.satoshis)) {
    // Tested before a coin is taken. For 5,000 the target is 7,000, so of 11,000, 6,000 and 3,000
    // only the first is used. If the coins run out early, all are returned and settling the fee
    // decides whether they suffice.
    if (sum >= wanted) break
    chosen.push(coin)
    sum += coin.satoshis
  }
  return chosen
}

/** Works out the fee, and gives the rest to the change output. */
async function settle(payment: Transaction): Promise<void> {
  const tooLittle = new Failure('short-of-coins', "That is not enough test BSV to pay the test network's fee.")
  await settleChange(payment, FEE_PER_KB).catch((error: unknown) => {
    throw codeOf(error) === 'short-of-coins' ? tooLittle : error
  })
  // Matters when everything is sent: output 0 is then the change output, and an empty one would
  // mean that the receiver gets nothing.
  if (!payment.outputs[0]?.satoshis) throw tooLittle
}

/** Returns the coins with their transactions. Throws if a coin may be real money, or is not what was listed. */
async function provenTestCoins(wallet: MasterWallet, coins: readonly TestCoin[]): Promise<[TestCoin, Transaction][]> {
  const real = new Set([wallet.utxos, wallet.sigils, wallet.ordinals].flatMap((list) => list.map(({ txid }) => txid)))
  // Several coins can share one transaction, so each id is checked once. The wallet's own records
  // come first, and the main network is asked only if they don't know the id.
  for (const txid of new Set(coins.map((coin) => coin.txid))) {
    const isReal =
      wallet.woc.hasTx(txid) ||
      real.has(txid) ||
      (await wallet.mainNetworkHas(txid).catch((cause: unknown) => {
        // No answer counts as no proof, so a failed lookup stops the send.
        throw new Failure(
          'busy',
          'Quenrix could not check that these test coins are not real BSV, so nothing was signed. Try again in a moment.',
          { cause },
        )
      }))
    if (isReal)
      throw new Failure(
        'refused',
        'The test network listed a coin that is on the main network, so nothing was signed: a test send never spends real BSV.',
      )
  }

  const proven: [TestCoin, Transaction][] = []
  for (const coin of coins) {
    const parent = Transaction.fromHex(await wallet.testChain().rawTx(coin.txid))
    const output = parent.outputs[coin.vout]
    const owner = hashOfAddress(coin.mainAddress)
    // The id ties the fetched bytes to the listed coin, and the script must be exactly the one
    // that the coin's key can unlock. An index beyond the outputs leaves `output` undefined and
    // fails the amount check.
    const isAsListed =
      parent.id('hex') === coin.txid &&
      output?.satoshis === coin.satoshis &&
      owner !== null &&
      sameBytes(output.lockingScript.toUint8Array(), p2pkhOfHash(owner))
    if (!isAsListed)
      throw new Failure(
        'refused',
        'The test network gave back a coin that is not what it listed, so nothing was signed.',
      )
    proven.push([coin, parent])
  }
  return proven
}
