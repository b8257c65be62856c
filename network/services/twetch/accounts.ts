// Twetch's accounts. Twetch counts their balances itself, and misses payments that nobody told it about.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { scriptHashOf } from '../../ledger/address.ts'
import type { Output, Tx } from '../../ledger/records.ts'
import { Refusal } from '../../ledger/refusal.ts'
import { type Call, Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { isSignedBy } from '../reader/people/twetch-links.ts'
import type { TwetchAccount } from './books.ts'

const SIGNATURE_LIFE_MS = 600_000

interface NewTwetchUser {
  id?: number
  name?: string
  icon?: string
  /** The account's public key: compressed, hex. */
  publicKey: string
  /** The address where Twetch keeps the account's collectibles. */
  nftAddress: string
}

export function addTwetchUser({ twetch }: Pick<World, 'twetch'>, user: NewTwetchUser): TwetchAccount {
  const { publicKey, nftAddress, icon = null } = user
  // New ids start at 1001, and smaller given ones, such as 7, do not change that. Giving an id
  // that is already taken replaces that account.
  const id = user.id ?? Math.max(1000, ...twetch.accounts.keys()) + 1
  const address = addressOf(fromHex(publicKey))
  const account = { id, name: user.name ?? `user${id}`, icon, publicKey, address, nftAddress, told: new Set<string>() }
  twetch.accounts.set(id, account)
  return account
}

/**
 * Both times are in milliseconds, and up to ten minutes off in either direction passes. A time
 * that is no number gives NaN, which compares false and so is not fresh.
 */
const isFresh = (time: unknown) => Math.abs(now() - Number(time)) < SIGNATURE_LIFE_MS

export function accountRoutes(world: World): Routes {
  const { main, twetch } = world

  const accountIn = ({ part }: Call): TwetchAccount => {
    const account = twetch.accounts.get(Number(part('user')))
    if (!account) throw new Refused(404, { error: 'no such user' })
    return account
  }
  // Spent outputs are included. The balance and `pays` both depend on that, as they look at
  // `spentBy`.
  const coinsOf = ({ address }: TwetchAccount): Output[] => [
    ...(main.index.withScript(scriptHashOf(main.lockOf(address))) ?? []),
  ]
  // True if the transaction spends one of the account's coins; merely receiving from it does not
  // count.
  const pays = (tx: Tx, account: TwetchAccount) => coinsOf(account).some(({ spentBy }) => spentBy?.tx === tx)

  /** Refuses a call that the account's key did not sign; returns the account and the body. */
  const signed = async (call: Call): Promise<{ account: TwetchAccount; body: string }> => {
    const account = accountIn(call)
    const { method, url, headers } = call.request
    // The body can be read just once, so it is returned with the account for handlers that need
    // it.
    const body = await call.request.text()
    const [user, time, signature] = ['user', 'ts', 'sig'].map((name) => headers.get(`x-twetch-${name}`))
    // The path as Twetch sees it, without the name of this service.
    const path = new URL(url).pathname.replace(/^\/[^/]+/, '')
    // The signed text has five lines in this order. For a request to
    // `/twetch/v1/wallet/7/onchain`, the second is `/v1/wallet/7/onchain`.
    const text = [method, path, user, time, body].join('\n')
    // The user in the header must be the one in the path, so a signature made for one account does
    // not open another.
    if (user !== String(account.id) || !isFresh(time) || !isSignedBy(account.address, text, signature))
      throw new Refused(401, { error: 'bad signature' })
    return { account, body }
  }

  return {
    'GET /v1/auth/user-by-pubkey/:key': ({ part }) => {
      const account = [...twetch.accounts.values()].find(({ publicKey }) => publicKey === part('key'))
      return account && { userId: account.id }
    },
    'GET /v1/users/:user': (call) => {
      const { id, name, icon, publicKey } = accountIn(call)
      return { id, name, icon, publicKey }
    },
    'GET /v1/users/:user/derev-address': (call) => ({ address: accountIn(call).nftAddress, derived: true }),
    'GET /v1/wallet/:user/public': (call) => {
      const account = accountIn(call)
      const coins = coinsOf(account)
      // Transactions that spend the account's coins, which makes them its own payments. Unspent
      // coins add nothing, because `flatMap` drops the empty array.
      const own = new Set(coins.flatMap(({ spentBy }) => spentBy?.tx ?? []))
      const isMissed = (tx: Tx | undefined) => tx !== undefined && own.has(tx) && !account.told.has(tx.txid)
      // An untold payment is treated as if it had not happened: the coin it spent still counts and
      // its change does not. Say a coin of 10,000 is spent with 6,900 in change: the balance stays
      // 10,000 until the payment is told, then becomes 6,900. Money from others counts at once, as
      // `own` does not have it.
      const counted = coins.filter(({ tx, spentBy }) => !isMissed(tx) && (!spentBy || isMissed(spentBy.tx)))
      const balanceSats = counted.reduce((sum, { satoshis }) => sum + satoshis, 0)
      return { balanceSats, coinCount: counted.length, asOfMs: now() }
    },
    'POST /v1/auth/register': async (call) => {
      const { pubkey, address, derevAddress, healTs, healSig } = await recordIn(call)
      const text = ['twetch-wallet-heal', pubkey, address, derevAddress, healTs].join(' ')
      const isKey = typeof pubkey === 'string' && /^0[23][0-9a-f]{64}$/.test(pubkey)
      // The order matters: `isKey` makes sure there is a well-formed hex string before `fromHex`
      // sees it. The address must follow from the key, and the signature is then checked against
      // that address.
      if (!isKey || addressOf(fromHex(pubkey)) !== address || !isFresh(healTs) || !isSignedBy(address, text, healSig))
        throw new Refused(401, { error: 'bad signature' })
      const known = [...twetch.accounts.values()].find(({ publicKey }) => publicKey === pubkey)
      // Registering again keeps the id and name, and just moves the collectibles to the new
      // address.
      if (known) known.nftAddress = String(derevAddress)
      const { id } = known ?? addTwetchUser(world, { publicKey: pubkey, nftAddress: String(derevAddress) })
      return { userId: id, existing: known !== undefined }
    },
    'POST /v1/wallet/broadcast': async (call) => {
      const { txHex } = await recordIn(call)
      // A transaction the chain already has passes too, so sending it again can still tell Twetch
      // about it.
      const txid = takenTxid(() => main.accept(String(txHex)).txid)
      const tx = main.tx(txid)
      // Told to the accounts that spend in it. Those that just receive need no telling for their
      // balance.
      for (const account of twetch.accounts.values()) if (tx && pays(tx, account)) account.told.add(txid)
      return { txid }
    },
    'GET /v1/wallet/:user/onchain': async (call) => {
      const { account } = await signed(call)
      // Marks every spend found on chain as told, so that the balance afterwards matches the
      // chain.
      for (const { spentBy } of coinsOf(account)) if (spentBy) account.told.add(spentBy.tx.txid)
      return { synced: true }
    },
    'POST /v1/wallet/:user/reconcile': async (call) => {
      const { account, body } = await signed(call)
      const tx = main.tx(String(JSON.parse(body).txid))
      if (!tx) throw new Refused(404, { error: 'no such transaction' })
      // Catches up on this one transaction, where the `onchain` route does so for all.
      account.told.add(tx.txid)
      return { txid: tx.txid }
    },
  }
}

/** The id of a transaction that the chain takes, or has taken before. */
function takenTxid(accept: () => string): string {
  try {
    return accept()
  } catch (error) {
    // These two reasons mean that the chain has the transaction already, which is as good as
    // accepting it.
    if (error instanceof Refusal && error.txid && (error.reason === 'known' || error.reason === 'mined'))
      return error.txid
    // Errors other than a refusal, such as from unreadable hex, also become a 400 here.
    throw new Refused(400, { error: error instanceof Refusal ? error.message : 'not a transaction' })
  }
}
