// Finding out which addresses of a phrase were used, over all known path templates, on a chain that answers at once. It
// is compared with the same walk with the BSV library's keys.
import { HD } from '@bsv/sdk'
import { scanSource } from '#chain/discovery/scan-source.ts'
import { HdKey } from '#chain/keys/bip32.ts'
import { fromHex } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'

const seed = randomBytes(64)

/** About one address in sixty was used. */
const history = async (addresses: readonly string[]) =>
  addresses.map((address) => ({ address, history: address.endsWith('a') ? ['a payment'] : [] }))

async function walk(root: Pick<HdKey, 'at'>): Promise<string[]> {
  // The walk asks a root for nothing but its keys.
  const { keys } = await scanSource(root as HdKey, 'a', { history })
  return keys.map(({ address, path }) => `${path} ${address}`)
}

const ours = () => walk(HdKey.fromSeed(seed))

/** The library's tree, which derives each branch once as ours does. */
function theirs(): Promise<string[]> {
  const root = HD.fromSeed([...seed])
  const branches = new Map<string, HD>()
  const at = (path: string) => {
    const last = path.lastIndexOf('/')
    const parent = path.slice(0, Math.max(last, 1))
    const branch = branches.get(parent) ?? root.derive(parent)
    branches.set(parent, branch)
    const key = last < 0 ? branch : branch.derive(`m${path.slice(last)}`)
    return { publicKey: fromHex(key.pubKey.toString()) } as HdKey
  }
  return walk({ at })
}

export const walkingAPhrase = {
  name: 'finding the used addresses of a phrase',
  atLeast: 15,
  pageHeldAtMost: 50,
  ours,
  theirs,
}
