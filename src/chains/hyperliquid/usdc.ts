import { networkNow, pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { fromUnits } from '../amounts.ts'
import { evmReceiver } from '../evm/receiver.ts'
import type { EvmKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, type Sender, type SendRequest } from '../send/sender.ts'
import { type Account, moveToSpot, type SignedAction, sendAsset } from './actions.ts'
import { exchange, info, sentHash, type UsdcAccounts, usdcHlBalance } from './api.ts'

/** What Hyperliquid takes from the sender to open a new address. */
const ACTIVATION_FEE = 100_000_000n
/** The perps account only pays out multiples of this. */
const PERPS_STEP = 100n

/** How long the ledger may take to list a transfer. */
const LEDGER_MS = 1_500

interface UsdcHlPlan extends Plan {
  from: Account
  /** How much has to be moved from perps to spot first. */
  move: bigint
}

interface SignedSend {
  /** The sender, in lower case. */
  address: string
  order: SignedAction
}

/**
 * How the exchange says that it already has an order with this nonce. It may be this very order, if a broken connection
 * delivered it twice.
 */
const USED_NONCE = /duplicate nonce|nonce.* used/i

const usdcText = (units: bigint): string => `${fromUnits(units, 8)} USDC`

/**
 * What the sender pays to open the receiver's address: 0 unless it is new to Hyperliquid. Refuses addresses that cannot
 * be paid.
 */
async function openingFee(user: string): Promise<bigint> {
  const role = pick(await info('userRole', { user }), 'role')
  if (typeof role !== 'string') throw new Failure('busy', 'Hyperliquid did not say whether that address is open there.')
  if (role === 'agent')
    throw new Failure(
      'invalid',
      "That address is a Hyperliquid API wallet, which signs for an account and holds nothing of its own. Ask for the account's own address.",
    )
  if (role === 'vault')
    throw new Failure(
      'invalid',
      "That address is a Hyperliquid vault. Money goes into a vault from Hyperliquid's own app, not by sending it there.",
    )
  return role === 'missing' ? ACTIVATION_FEE : 0n
}

/** Decides which account pays, and how much has to be moved there first. */
function planUsdcHl({ perps, spot }: UsdcAccounts, fee: bigint, request: SendRequest): Omit<UsdcHlPlan, 'to'> {
  const held = perps + spot
  const amount = amountOf(
    request,
    held - fee,
    held === 0n
      ? 'This wallet holds no USDC on Hyperliquid.'
      : `That address is new to Hyperliquid, which takes 1 USDC from the sender to open it, and this wallet holds ${usdcText(held)} there.`,
  )
  const need = amount + fee
  if (need > held) {
    const opening = fee ? ', and 1 USDC more goes to Hyperliquid to open that address' : ''
    throw new Failure(
      'short-of-coins',
      `That is more USDC than this wallet holds on Hyperliquid (it holds ${usdcText(held)}${opening}).`,
    )
  }
  if (need <= perps && amount % PERPS_STEP === 0n) return { amount, fee, from: 'perps', move: 0n }
  if (need <= spot) return { amount, fee, from: 'spot', move: 0n }
  const move = ((need - spot + PERPS_STEP - 1n) / PERPS_STEP) * PERPS_STEP
  if (move > perps)
    throw new Failure(
      'short-of-coins',
      `Hyperliquid keeps this wallet's USDC in two places, ${usdcText(perps)} on perps and ${usdcText(spot)} on spot, and that amount cannot be put together from them. Send a little less.`,
    )
  return { amount, fee, from: 'spot', move }
}

async function moveFirst(action: SignedAction): Promise<void> {
  try {
    await exchange(action)
  } catch (cause) {
    throw codeOf(cause) === 'refused'
      ? new Failure(
          'refused',
          `Hyperliquid did not move it from perps to spot, so nothing was sent: ${messageOf(cause)}`,
          { cause },
        )
      : new Failure(
          'busy',
          "Hyperliquid could not be reached while USDC was being moved from perps to spot in this wallet's own account, so nothing was sent. Try again; whatever moved is still in this wallet.",
          { cause },
        )
  }
}

const lookUp = ({ address, order }: SignedSend): Promise<string | null> =>
  sentHash(address, order.nonce).catch(() => null)

async function lookUpLater(signed: SignedSend): Promise<string | null> {
  await pause(LEDGER_MS)
  return lookUp(signed)
}

export const usdcHl: Sender<EvmKey, UsdcHlPlan, SignedSend> = {
  network: 'Hyperliquid',
  explorer: 'its explorer',

  async plan({ address }, request) {
    const to = evmReceiver(request.to, address, 'Hyperliquid').toLowerCase()
    const [accounts, fee] = await Promise.all([usdcHlBalance(address), openingFee(to)])
    return { to, ...planUsdcHl(accounts, fee, request) }
  },

  isDoubtful: async (to) => (await openingFee(to.toLowerCase())) > 0n,

  async sign(key, { to, from, amount, move }) {
    let nonce = networkNow()
    if (move) {
      await moveFirst(moveToSpot(key, move, nonce))
      nonce = Math.max(networkNow(), nonce + 1)
    }
    return { address: key.address.toLowerCase(), order: sendAsset(key, to, from, amount, nonce) }
  },

  takes: () => [],

  async post(signed) {
    try {
      await exchange(signed.order)
    } catch (first) {
      if (codeOf(first) === 'refused' && !USED_NONCE.test(messageOf(first))) throw first
      const id = (await lookUpLater(signed)) ?? (await postAgain(signed))
      if (id) return id
    }
    return (await lookUp(signed)) ?? (await lookUpLater(signed)) ?? signed.address
  },
  find: ({ address, order }) => sentHash(address, order.nonce),
  traceOf: ({ address, order }) => `${address} ${order.nonce}`,
  findMade: (trace) => {
    const [address = '', nonce] = trace.split(' ')
    return sentHash(address, Number(nonce))
  },
}

/**
 * Sends the very same order again, which is safe: the exchange takes each nonce only once. Returns null if it takes the
 * order now, or the payment's id if the first try went through.
 */
async function postAgain(signed: SignedSend): Promise<string | null> {
  try {
    await exchange(signed.order)
    return null
  } catch (second) {
    const id = await lookUpLater(signed)
    if (id) return id
    // The first try may still have paid: perhaps it used the nonce, or the exchange was too busy now to look at the
    // order.
    const open = codeOf(second) !== 'refused' || /nonce|busy/i.test(messageOf(second))
    throw open ? new Failure('outcome-unknown', messageOf(second), { cause: second }) : second
  }
}
