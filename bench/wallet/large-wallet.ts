// A made-up collector's wallet of 20,001 pieces, 5,000 coins and 3,000 keys, with services that have no news for it.
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { deriveWindow, templateById } from '#chain/keys/templates.ts'
import { pause } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { Coin, KeyEntry } from '#common/types/wallet.ts'
import { coin, hold, PHRASE, piece, txid } from '#engine/holdings.testing.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { trimSnapshot } from '#facade/vault/trim.ts'
import { calmest, type Figure, longestHold, ROUNDS, timed } from '../measure.ts'

const PIECES = 20_001
const COINS = 5_000
const KEYS = 3_000
const COLLECTIONS = 40
/**
 * These count toward COINS, so 5,000 - 1,000 = 4,000 coins are left as plain money.
 */
const COINS_WITH_A_PIECE = 1_000
/**
 * How many addresses the explorer can be asked about at once. It gives their balances in two answers: what is
 * confirmed, and what is not.
 */
const AT_ONCE = 20
/** How many more requests may ask for what is unconfirmed: enough for 100 addresses. */
const PENDING = 5

/** A wallet whose lists were read a moment ago. */
export async function largeWallet(pieces: number): Promise<MasterWallet> {
  const wallet = new MasterWallet(null)
  const { source } = await wallet.createNativeWallet('Collector', PHRASE)
  const { id: sourceId } = source
  // The keys that the wallet made itself stay in front, the derived ones fill up behind them, and
  // the cut keeps the list at 3,000. The list is replaced from outside the wallet, so
  // invalidateKeys() has to follow before the addresses are read.
  source.keys = [...source.keys, ...usedKeys(wallet, sourceId)].slice(0, KEYS)
  wallet.invalidateKeys()

  // Half of the pieces lie at one address.
  const addresses = wallet.allAddresses()
  const home = wallet.identityAddressOf(sourceId) ?? ''
  hold(wallet, {
    ordinals: Array.from({ length: pieces }, (_, n) => {
      const name = `Piece ${n}`
      const url = `https://content.example/${txid(n)}_0`
      // Odd numbers go to `home`, even ones to the address at n % KEYS. As KEYS is even, these
      // reach only even places: piece 3,002 lies at addresses[2], like piece 2.
      return piece(n, {
        address: n % 2 ? home : (addresses[n % KEYS] ?? home),
        sourceId,
        name,
        collectionId: `${txid(n % COLLECTIONS)}_0`,
        collectionName: 'Pieces',
        attributes: [{ name: 'Number', value: String(n) }],
        map: { name },
        contentUrl: url,
        contentUrls: [url],
      })
    }),
  })
  // Built from the pieces that the call above put into the wallet, so it can't move before it.
  // Each of these coins lies at its piece's address.
  const carrying = wallet.ordinals
    .slice(0, COINS_WITH_A_PIECE)
    .map(({ address }, n) => coin(n, { address, sourceId, satoshis: 1, holds: 'ordinal', protected: true }))
  // Numbered from `pieces` on, to stay apart from the numbers 0 to 999 used above. They go round
  // the first 1,500 addresses: the first 1,000 of these get three coins each, the other 500 get
  // two.
  const money = Array.from({ length: COINS - COINS_WITH_A_PIECE }, (_, n) =>
    coin(pieces + n, { address: addresses[n % (KEYS / 2)] ?? home, sourceId, satoshis: 1_000 + n }),
  )
  hold(wallet, { utxos: [...carrying, ...money] })
  markAsRead(wallet)
  return wallet
}

function usedKeys(wallet: MasterWallet, sourceId: string): KeyEntry[] {
  const root = wallet.material.get(sourceId)?.root
  const template = templateById('bip44-btc')
  if (!root || !template) throw new Error('The phrase has no keys.')
  return deriveWindow(root, template, 0, 0, KEYS).map((key) => ({ ...key, templateId: template.id, sourceId }))
}

/**
 * An address with coins gets a scan whose balance is the sum of its coins; one without gets only a
 * time. playServices takes its answers from the same sums, so a later read meets the balances
 * already noted here. The coins must be in the wallet first, or no address would get a balance.
 */
function markAsRead(wallet: MasterWallet): void {
  const at = Date.now()
  const balances = balancesOf(wallet.utxos)
  for (const address of wallet.allAddresses()) {
    const confirmed = balances.get(address)
    if (confirmed) wallet.coinScans.set(address, { confirmed, unconfirmed: 0, at, assetsAt: at })
    else wallet.assetAt.set(address, at)
  }
  wallet.lastFullWalk = at
  // The coins' transactions are at hand.
  for (const { txid } of wallet.utxos) wallet.woc.keepTx(txid, '00')
}

/**
 * Plain coins 0, 1,500 and 3,000 of largeWallet share an address, for example, and add 1,000 +
 * 2,500 + 4,000 = 7,500 satoshis to it. An address without coins is absent from the map, so
 * callers handle undefined.
 */
function balancesOf(coins: readonly Coin[]): Map<string, number> {
  const balances = new Map<string, number>()
  for (const { address, satoshis } of coins) balances.set(address, (balances.get(address) ?? 0) + satoshis)
  return balances
}

/** Plays the services for a wallet at whose addresses nothing happens; `asked` holds every request. */
function playServices({ utxos }: MasterWallet): { asked: string[]; stop: () => void } {
  const balances = balancesOf(utxos)
  const rate = hosts.explorerRate
  // `hosts` is shared with other modules, so the raised rate stays in force until stop() puts the
  // old one back.
  hosts.explorerRate = 1_000_000
  const asked: string[] = []
  const putBack = answerRequests(async (url, init) => {
    const body = String(init?.body ?? '')
    // URL and body together make one entry: two batches of addresses sent to the same URL count as
    // different requests, and only a true repeat counts as the same again.
    asked.push(`${url} ${body}`)
    // The answers of a real network come one by one.
    await pause(0)
    const addresses = pick(parseJson(body), 'addresses')
    const rows = (Array.isArray(addresses) ? addresses : []).map((address: string) => ({
      address,
      confirmed: balances.get(address) ?? 0,
      unconfirmed: 0,
      history: [],
    }))
    return Response.json(rows)
  })
  const stop = () => {
    putBack()
    hosts.explorerRate = rate
  }
  return { asked, stop }
}

async function reading(wallet: MasterWallet): Promise<Figure[]> {
  const { asked, stop } = playServices(wallet)
  // The first read after opening walks the phrase and counts tokens.
  await wallet.refresh()
  const figures: Figure[] = []
  // The address list in each row sets how many balance requests are allowed: for 3,000 addresses,
  // 2 * 150 + 5 = 305.
  for (const [what, options, addresses] of [
    ['a read by itself', { background: true }, wallet.allAddresses()],
    ['a read by hand', { full: true, coins: 'moved' }, wallet.hotAddresses()],
  ] as const) {
    const held = await calmest(() => {
      // Emptied in place, because playServices keeps adding to this very array. The counts below
      // therefore cover the last run alone.
      asked.length = 0
      return longestHold(async () => {
        await wallet.refresh(undefined, undefined, options)
        await wallet.settled()
      })
    })
    const balances = asked.filter((request) => /\/balance /.test(request))
    figures.push(
      { what: `${what} holds the page`, value: held, atMost: 50, unit: 'ms' },
      {
        what: 'asks for balances',
        value: balances.length,
        atMost: 2 * Math.ceil(addresses.length / AT_ONCE) + PENDING,
      },
      { what: 'for anything else', value: asked.length - balances.length, atMost: 0 },
      { what: 'for the same again', value: asked.length - new Set(asked).size, atMost: 0 },
    )
  }
  const held = await calmest(() => longestHold(() => wallet.peek()))
  figures.push({ what: 'a look holds the page', value: held, atMost: 50, unit: 'ms' })
  stop()
  return figures
}

async function saving(wallet: MasterWallet): Promise<Figure[]> {
  let file = wallet.export()
  // The order matters: the third step writes out what the second has trimmed. They are timed apart
  // because the sum and the longest single step are two different figures.
  const steps = [
    () => wallet.snapshot(),
    () => {
      file = trimSnapshot(wallet.export())
    },
    () => JSON.stringify(file),
  ]
  const rounds: number[][] = []
  for (let round = 0; round < ROUNDS; round++) {
    const times: number[] = []
    for (const step of steps) times.push(await timed(step))
    rounds.push(times)
  }
  // Takes the best time of each step over all rounds, not the best round. Rounds of [10, 40, 30]
  // and [12, 35, 33] give [10, 35, 30]: 75 ms in all, 35 ms at a stretch.
  const times = steps.map((_, step) => Math.min(...rounds.map((round) => round[step] ?? 0)))
  return [
    { what: 'its file takes', value: times.reduce((sum, ms) => sum + ms, 0), atMost: 300, unit: 'ms' },
    { what: 'and holds the page', value: Math.max(...times), atMost: 50, unit: 'ms' },
  ]
}

/** Bytes in use, without garbage. */
async function heapInUse(): Promise<number> {
  // The flag comes too late for the global object of the running program, but a context made
  // afterwards has `gc`, which is fetched from there.
  setFlagsFromString('--expose-gc')
  const collect: () => void = runInNewContext('gc')
  for (let i = 0; i < 3; i++) {
    await pause(10)
    collect()
  }
  return process.memoryUsage().heapUsed
}

/** Bytes that a wallet keeps once it was read and shown. */
async function heapOf(pieces: number): Promise<number> {
  const before = await heapInUse()
  const wallet = await largeWallet(pieces)
  const { stop } = playServices(wallet)
  await wallet.refresh()
  stop()
  wallet.state()
  // Measured before close(), whose later use of `wallet` keeps it from being collected too early.
  const kept = (await heapInUse()) - before
  wallet.close()
  return kept
}

/**
 * Coins and keys stay the same in number while the pieces double, so memory that grows evenly with
 * the pieces stays below a ratio of 2.
 */
async function memory(): Promise<Figure> {
  // The first wallet also brings what all wallets share, so it doesn't count.
  await heapOf(PIECES)
  const once = await heapOf(PIECES)
  const twice = await heapOf(2 * PIECES)
  return { what: 'memory for twice the pieces', value: twice / once, atMost: 2 }
}

async function measure(): Promise<Figure[]> {
  const growth = await memory()
  const wallet = await largeWallet(PIECES)
  // The first call is left out of the figure, which is about asking again.
  wallet.state()
  const again = await calmest(() => timed(() => wallet.state()))
  return [
    { what: 'its state again', value: again, atMost: 5, unit: 'ms' },
    ...(await reading(wallet)),
    ...(await saving(wallet)),
    growth,
  ]
}

export const keepingALargeWallet = { name: 'a wallet of 20,001 pieces, 5,000 coins and 3,000 keys', measure }
