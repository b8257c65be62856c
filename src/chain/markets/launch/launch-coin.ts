// Launches a coin in two transactions. The first makes the coin and its picture. The second puts the supply up for sale
// in steps, called its ladder, and tells the network. Buyers pay into the launch's pot.
import { Transaction } from '@bsv/sdk'
import { isHex, toHex } from '#common/bytes.ts'
import { pause } from '#common/clock.ts'
import { codeOf, Failure, invalid, isUnpaid, messageOf, unsureTxidOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { CoinLaunch, LaunchedCoin } from '#common/types/facade-assets.ts'
import type { ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { lockAddressFor } from '../../scripts/listings/lock-key.ts'
import { p2pkhScript } from '../../scripts/p2pkh.ts'
import { recordScript } from '../../scripts/records/write.ts'
import { signerOf, signRecord } from '../../scripts/signed-record.ts'
import { identityAddressOf } from '../../tokens/held-tokens.ts'
import { payWithTokens, tokenFundAddressOf, tokenOutput } from '../../tokens/pay-tokens.ts'
import type { TokenWallet } from '../../wallet.ts'
import { checkedSupply, heldOf, indexingSats, type LadderStep, POOL_INDEXING_SATS, planLadder } from './ladder.ts'
import { deployWithIconScript, heldScript, ladderStepScript, launchRecord, pictureScript } from './launch-scripts.ts'
import { type CoinMark, forgetUnfinished, keepUnfinished, type MadeCoin, unfinishedCoin } from './unfinished.ts'

const DEFAULT_SUPPLY = '1000000000'
const SETTLE_WAITS = 4
const SETTLE_MS = 2_500

interface Plan {
  supply: bigint
  steps: LadderStep[]
  /** The part of the supply that is kept back for a pool; 0 for none. */
  held: bigint
  indexing: number
}

function planned(launch: CoinLaunch): Plan {
  const { picture, map, pot, arbiters, steps, firstSats, lastSats } = launch
  if (!picture?.bytes?.length) throw invalid('A coin needs a picture.')
  if (!/^image\/[a-z0-9.+-]+$/i.test(picture.type)) throw invalid('The picture must be an image.')
  if (!map?.collectionId || !map.name || !map.app || !map.type)
    throw invalid('an inscription must name its collection (collectionId), name, app and type')
  if (!pot || !isHex(pot) || !Array.isArray(arbiters) || arbiters.length !== 3)
    throw invalid('The pot is not ready: two of #0, #1 and #2 need to publish their keys first.')
  const supply = checkedSupply(launch.supply ?? DEFAULT_SUPPLY)
  const held = heldOf(supply)
  const ladder = planLadder({ supply: supply - held, steps, firstSats, lastSats })
  const indexing = indexingSats(ladder.length) + (held > 0n ? POOL_INDEXING_SATS : 0)
  return { supply, steps: ladder, held, indexing }
}

/** Launches a coin. If an earlier launch of the same coin was cut short, goes on from there. */
export async function launchCoinFor(
  wallet: TokenWallet,
  launch: CoinLaunch,
  say: (text: string) => void = () => {},
): Promise<LaunchedCoin> {
  const plan = planned(launch)
  const bytes = Uint8Array.from(launch.picture.bytes)
  const mark: CoinMark = {
    owner: identityAddressOf(wallet),
    sym: launch.sym.trim(),
    supply: String(plan.supply),
    picture: toHex(sha256(bytes)),
  }
  say('Making the coin…')
  const coin = (await unfinishedCoin(wallet, mark)) ?? (await makeCoin(wallet, launch, bytes, mark))
  const made = { token: coin.token, deploy: coin.deploy.id('hex') }
  if (coin.ladder) {
    forgetUnfinished(coin.token)
    const funded = coin.ladder.outputs.some(({ satoshis }) => satoshis === plan.indexing)
    return { ...made, ladder: coin.ladder.id('hex'), funded, ladderRaw: coin.ladder.toHex() }
  }

  say('Asking the token indexer where its fee goes…')
  const fund = await tokenFundAddressOf(coin.token).catch(() => null)
  say('Putting the supply on its ladder…')
  const outputs = await ladderOutputs(wallet, launch, plan, coin.token, fund)
  const { txid, rawTx } = await payLadder(wallet, outputs, coin, mark.owner, say)
  forgetUnfinished(coin.token)
  return { ...made, ladder: txid, funded: fund !== null, ladderRaw: rawTx }
}

async function makeCoin(
  wallet: TokenWallet,
  { sym, picture, map }: CoinLaunch,
  bytes: Uint8Array,
  mark: CoinMark,
): Promise<MadeCoin> {
  const outputs = [
    tokenOutput(deployWithIconScript(mark.owner, sym, BigInt(mark.supply))),
    tokenOutput(pictureScript(mark.owner, picture.type, bytes, map)),
  ]
  // Note the coin before the miners get it. The next launch can then check whether it was made.
  let signed = ''
  const onSigned = ({ txid }: { txid: string }) => {
    signed = `${txid}_0`
    keepUnfinished(signed, mark)
  }
  try {
    const { rawTx, txid } = await wallet.sendToScripts(outputs, { onSigned })
    return { token: `${txid}_0`, deploy: Transaction.fromHex(rawTx), ladder: null }
  } catch (error) {
    const unsure = unsureTxidOf(error)
    if (unsure) keepUnfinished(`${unsure}_0`, mark)
    else if (isUnpaid(error)) forgetUnfinished(signed)
    throw error
  }
}

async function ladderOutputs(
  wallet: TokenWallet,
  { sym, name, about, pot, arbiters, app }: CoinLaunch,
  { steps, held, indexing }: Plan,
  token: string,
  fund: string | null,
): Promise<ScriptOutput[]> {
  const { cancel } = lockAddressFor(wallet)
  const pool = held > 0n ? { v: steps.length, amt: String(held) } : null
  const notice = launchRecord({ token, sym: sym.trim(), name, about, pot, arbiters, plan: steps, pool, app })
  const signed = await signRecord(signerOf(wallet.identityRootKey()), notice)
  return [
    ...steps.map((step) => tokenOutput(ladderStepScript(token, step, cancel, pot))),
    ...(pool ? [tokenOutput(heldScript(token, pool.amt, pot))] : []),
    ...(fund ? [{ lockingScript: toHex(p2pkhScript(fund)), satoshis: indexing }] : []),
    { lockingScript: recordScript('morvik-assert', signed), satoshis: 0 },
  ]
}

/**
 * Puts the new coin up for sale on its ladder. If the wallet is short of BSV, tries again a few times: some of it may
 * still be tied up in the first transaction.
 */
async function payLadder(
  wallet: TokenWallet,
  outputs: readonly ScriptOutput[],
  { token, deploy }: MadeCoin,
  owner: string,
  say: (text: string) => void,
): Promise<ScriptPayment> {
  for (let waits = 0; ; waits++) {
    try {
      // The ladder names the coin's maker for good, so only the wallet that made the coin may pay for the ladder.
      if (identityAddressOf(wallet) !== owner) throw new Failure('refused', 'You switched to another wallet.')
      return await payWithTokens(wallet, outputs, [{ outpoint: token, parent: deploy }])
    } catch (error) {
      const code = codeOf(error)
      if (code !== 'short-of-coins' || waits === SETTLE_WAITS)
        throw new Failure(
          code ?? 'refused',
          `${messageOf(error)} The coin is made (${token}) but not yet on its ladder: try Launch again with the same coin later.`,
          { cause: error },
        )
    }
    say('Waiting a moment for your wallet to settle the launch…')
    await pause(SETTLE_MS)
  }
}
