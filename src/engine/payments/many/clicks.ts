// The word race: one small transaction for each click, paid from coins that were made for clicks.
import type { Transaction } from '@bsv/sdk'
import { refusalKind } from '#chain/broadcast/refusals.ts'
import { broadcastFast } from '#chain/broadcast/routes.ts'
import { hashOfAddress } from '#chain/keys/address.ts'
import { outputSatoshis } from '#chain/payments/fee.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { breather, now, unixNow } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { saveLists } from '../../holdings/lists.ts'
import { reserve } from '../../holdings/reserve.ts'
import { letGo, spend } from '../../holdings/spend.ts'
import { CLICKS_HELD_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ClickCoin } from '../../records.ts'
import { reserveClickCoins } from './click-coins.ts'
import { clickOutput, clickWord } from './click-record.ts'
import { feeAllowance, payFromOne, sendPatiently } from './one-coin-payment.ts'
import { sendInBatches } from './send-many.ts'

const CLICK_BATCH_MAX = 500
/** Tips of more satoshis than this for each coin are not paid at all. */
const CLICK_TIP_MAX = 10
const PAYEES_MAX = 3
const AT_ONCE = 4
const PATIENCE = { tries: 3, waitMs: 700 }

interface Tip {
  address: string
  sats: number
}

interface ClickResult {
  /** The clicks that were sent, in order. `raws` holds the same transactions as hex. */
  txids: string[]
  raws: string[]
  failed: number
  fee: number
  tipped: number
  /** How many coins are left for later clicks. */
  left: number
  /** The first thing that went wrong, if any click failed. */
  error?: string
}

/** Sends clicks for a word, numbered from `start`. Tips are paid once for each coin that is made for a click. */
export async function clicks(
  wallet: MasterWallet,
  text: string,
  count: number,
  start = 1,
  tips: readonly Tip[] = [],
): Promise<ClickResult> {
  const word = clickWord(text)
  if (!word) throw new Failure('invalid', 'Pick a word first.')
  const many = Math.min(CLICK_BATCH_MAX, Math.max(1, Math.floor(Number(count)) || 0))
  const first = Math.max(1, Math.floor(Number(start)) || 1)
  const time = unixNow()
  const outputs = Array.from({ length: many }, (_, k) => clickOutput(word, first + k, time))
  const feePerKb = wallet.feePerKb()
  const costs = outputs.map((output) => feeAllowance([output], feePerKb, false) + 1)

  wallet.clickHeldUntil = now() + CLICKS_HELD_MS
  const reserved = await reserveClickCoins(wallet, costs, tips.slice(0, PAYEES_MAX).flatMap(tipOutput))
  const release = reserve(wallet, reserved.coins.map(outpointOf))
  try {
    const run: Click[] = []
    const breathe = breather()
    for (const [k, output] of outputs.entries()) {
      run.push(await signClick(wallet, reserved.coins[k], output, feePerKb))
      await breathe()
    }
    await sendAll(wallet, run)
    const sent = run.flatMap(({ coin, tx, error }) => (coin && tx && error === undefined ? [{ coin, tx }] : []))
    for (const { tx } of sent) {
      wallet.noteSpent(tx, false)
      spend(wallet, tx)
      await breathe()
    }
    const failures = run.filter(({ error }) => error !== undefined)
    returnCoins(wallet, reserved.coins, failures)
    saveLists(wallet)
    return {
      txids: sent.map(({ tx }) => tx.id('hex')),
      raws: sent.map(({ tx }) => tx.toHex()),
      failed: failures.length,
      fee: sent.reduce((sum, { coin, tx }) => sum + coin.satoshis - outputSatoshis(tx), reserved.fee),
      tipped: reserved.tipped,
      left: wallet.clickCoins.length,
      ...(failures[0] && { error: messageOf(reserved.failure ?? failures[0].error) }),
    }
  } finally {
    for (const coin of reserved.coins) coin.inUse = false
    release()
  }
}

function tipOutput({ address, sats }: Tip): ScriptOutput[] {
  const satoshis = Math.floor(Number(sats))
  const hash = hashOfAddress(String(address))
  if (!hash || !(satoshis >= 1 && satoshis <= CLICK_TIP_MAX)) return []
  return [{ lockingScript: toHex(p2pkhOfHash(hash)), satoshis }]
}

interface Click {
  coin?: ClickCoin
  tx?: Transaction
  /** Why the click counts as failed. It may still have gone out, if no clear answer came. */
  error?: unknown
}

async function signClick(
  wallet: MasterWallet,
  coin: ClickCoin | undefined,
  output: ScriptOutput,
  feePerKb: number,
): Promise<Click> {
  if (!coin) return { error: new Failure('not-found', 'No coin was made for this click.') }
  const held = wallet.utxos.find((one) => one.txid === coin.txid && one.vout === coin.vout)
  const key = held && wallet.lookupKey(held.address)
  if (!key) return { coin, error: new Failure('coins-gone', 'This wallet no longer holds that coin.') }
  try {
    const { parent, vout } = coin
    return { coin, tx: await payFromOne(wallet, { parent, vout, key }, [output], { feePerKb, change: false }) }
  } catch (error) {
    return { coin, error }
  }
}

/** Sends the clicks in batches. Clicks that no batch could send are sent again, each in a request of its own. */
async function sendAll(wallet: MasterWallet, run: readonly Click[]): Promise<void> {
  const ready = run.flatMap((click) => (click.tx ? [{ click, tx: click.tx }] : []))
  const sent = await sendInBatches(
    wallet,
    ready.map(({ tx }) => tx),
  )
  const left = ready.filter((_, place) => sent[place] !== 'out')
  await mapLimited(left, AT_ONCE, async ({ click, tx }) => {
    await sendPatiently(wallet, tx, () => broadcastFast(tx, wallet.woc), PATIENCE).catch((error) => {
      click.error = error
    })
  })
}

/** Puts the coins of failed clicks first in line for the next run, unless they are gone. */
function returnCoins(wallet: MasterWallet, taken: readonly ClickCoin[], failures: readonly Click[]): void {
  const isGone = ({ error }: Click) =>
    codeOf(error) === 'coins-gone' || ['missing-inputs', 'double-spend'].includes(refusalKind(error))
  const coinsOf = (clicks: readonly Click[]) => clicks.flatMap(({ coin }) => coin ?? [])
  const back = coinsOf(failures.filter((click) => !isGone(click)))
  letGo(wallet, coinsOf(failures.filter(isGone)).map(outpointOf))
  wallet.clickCoins = [...back, ...wallet.clickCoins.filter((coin) => !taken.includes(coin))]
}
