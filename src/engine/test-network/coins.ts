// Finds test coins. Some people used the keys of their old wallets on the test network as well.
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { usedAmong } from '#chain/explorer/history.ts'
import { addressOf } from '#chain/keys/address.ts'
import { testAddressOf } from '#chain/keys/test-address.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { TestCoin } from '#common/types/facade-assets.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { TEST_COINS_MS, TEST_KEYS_MAX } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

const PATTERNS = [
  'm/0/',
  'm/1/',
  "m/44'/0'/0'/0/",
  "m/44'/0'/0'/1/",
  "m/44'/1'/0'/0/",
  "m/44'/1'/0'/1/",
  "m/44'/236'/0'/0/",
  "m/44'/236'/0'/1/",
  "m/0'/0/",
  "m/0'/1/",
  'm/',
]
const WINDOW = 20
const INDEX_MAX = 400

/** The test network's explorer. */
export function testChain(wallet: MasterWallet): WhatsOnChain {
  wallet.testWoc ??= new WhatsOnChain({ network: 'test', apiKey: wallet.settings.wocApiKey })
  return wallet.testWoc
}

/** The wallets whose keys may hold test coins. */
export function testWallets(wallet: MasterWallet): WalletSource[] {
  const apart = wallet.apartSourceIds()
  return wallet.sources.filter(
    ({ id, role, kind, keys }) => role !== 'native' && kind !== 'watch' && keys.length > 0 && !apart.has(id),
  )
}

/** The paths of a phrase that were used on the test network. */
export async function testWalk(wallet: MasterWallet, sourceId: string): Promise<string[]> {
  const known = wallet.testPaths.get(sourceId)
  if (known) return known
  const root = wallet.material.get(sourceId)?.root
  if (!root) return []
  const found: string[] = []
  for (const pattern of PATTERNS)
    for (let start = 0; start < INDEX_MAX; start += WINDOW) {
      const paths = Array.from({ length: WINDOW }, (_, i) => `${pattern}${start + i}`)
      const pathAt = new Map(paths.map((path) => [testAddressOf(addressOf(root.at(path).publicKey)), path]))
      const used = usedAmong(await wallet.testChain().history([...pathAt.keys()]))
      if (used.size === 0) break
      found.push(...[...used].flatMap((address) => pathAt.get(address) ?? []))
    }
  wallet.testPaths.set(sourceId, found)
  return found
}

/** Reads the test coins of a wallet. */
export async function testCoins(
  wallet: MasterWallet,
  sourceId: string,
): Promise<{ satoshis: number; coins: TestCoin[] }> {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source) throw new Failure('not-found', 'No such wallet.')
  wallet.notTheQuenrixWallet(source)
  const keys = new Map((await keysToAsk(wallet, source)).map((key) => [testAddressOf(key.address), key]))
  const chain = wallet.testChain()
  const coins: TestCoin[] = []
  for (const { address, balance } of await chain.balances([...keys.keys()], 'now')) {
    const key = keys.get(address)
    // If the explorer did not say what an address holds, there may be coins.
    if (!key || (balance && (balance.confirmed ?? 0) + (balance.unconfirmed ?? 0) <= 0)) continue
    const { result, error } = await chain.unspentAll(address, 'now')
    if (error) throw new Failure('busy', error)
    for (const row of result) {
      if (row.isSpentInMempoolTx) continue
      const { tx_hash: txid, tx_pos: vout, value: satoshis, height = 0 } = row
      coins.push({ txid, vout, satoshis, height, address, mainAddress: key.address, path: key.path })
    }
  }
  const satoshis = coins.reduce((sum, coin) => sum + coin.satoshis, 0)
  source.testnet = { satoshis, checkedAt: now() }
  return { satoshis, coins }
}

/** The first keys of a wallet, and those of its phrase that the test network knows. */
async function keysToAsk(
  wallet: MasterWallet,
  { id, keys }: WalletSource,
): Promise<Pick<KeyEntry, 'address' | 'path'>[]> {
  const usual = new Map(keys.filter(({ compressed }) => compressed !== false).map((key) => [key.address, key]))
  const first = [...usual.values()].slice(0, TEST_KEYS_MAX)
  const held = new Set(first.map(({ path }) => path))
  const paths = (await wallet.testWalk(id)).filter((path) => !held.has(path))
  const root = wallet.material.get(id)?.root
  return [...first, ...(root ? paths.map((path) => ({ address: addressOf(root.at(path).publicKey), path })) : [])]
}

/** Looks for test coins, once a day for each wallet unless `force` is set; returns how many wallets hold some. */
export function findTestCoins(
  wallet: MasterWallet,
  options: { force?: boolean; onUpdate?: () => void } = {},
): Promise<number> {
  wallet.testFinding ??= find(wallet, options).finally(() => {
    wallet.testFinding = null
  })
  return wallet.testFinding
}

async function find(
  wallet: MasterWallet,
  { force = false, onUpdate }: { force?: boolean; onUpdate?: () => void },
): Promise<number> {
  for (const { id, testnet } of wallet.testWallets()) {
    if (!force && testnet && now() - testnet.checkedAt < TEST_COINS_MS) continue
    // If one wallet fails, go on with the others.
    const found = await wallet.testCoins(id).catch(() => null)
    if (found && found.satoshis !== (testnet?.satoshis ?? 0)) onUpdate?.()
  }
  return wallet.testWallets().filter(({ testnet }) => (testnet?.satoshis ?? 0) > 0).length
}
