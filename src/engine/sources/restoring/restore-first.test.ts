import { expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { loadMnemonic } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { IDENTITY_PATH, YOURS_IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { PHRASE } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'

const addressAt = (path: string): string => addressOf(publicKeyOf(loadMnemonic(PHRASE).at(path).key))

/** An empty wallet on a chain where these addresses were used; with null, the chain does not answer. */
function before(used: string[] | null): MasterWallet {
  const wallet = new MasterWallet(null)
  wallet.woc.history = async (addresses) => {
    if (!used) throw new Error('no answer')
    return addresses.map((address) => ({ address, history: used.includes(address) ? [{ tx_hash: 't' }] : [] }))
  }
  return wallet
}

test.each([
  ['nobody used', []],
  ['this app used', [addressAt(IDENTITY_PATH)]],
  ['both apps used', [addressAt(IDENTITY_PATH), addressAt(YOURS_IDENTITY_PATH)]],
  ['nobody can tell about', null],
])('a phrase that %s becomes the wallet the user is on', async (_what, used) => {
  const wallet = before(used)
  const { source } = await wallet.restoreFirst(` ${PHRASE.toUpperCase()} `)
  expect(source).toMatchObject({ role: 'native', secret: PHRASE })
  expect(wallet.identitySource()).toBe(source)
})

test.each(['no answer', 'an answer without it'])(
  'an address of a phrase that the explorer says nothing about is still read: %s',
  async (what) => {
    const wallet = before([])
    const yours = addressAt(YOURS_IDENTITY_PATH)
    wallet.woc.history = async (addresses) => {
      if (addresses.includes(addressAt(IDENTITY_PATH))) {
        if (what === 'no answer') throw new Error(what)
        return addresses.map((address) => ({ address, history: [], error: 'try later' }))
      }
      return addresses.map((address) => ({ address, history: address === yours ? [{ tx_hash: 't' }] : [] }))
    }
    await wallet.restoreFirst(PHRASE)
    expect(wallet.lookupKey(addressAt(IDENTITY_PATH))).toBeDefined()
  },
)

test('a phrase with a typo makes no wallet', async () => {
  const wallet = before([])
  await expect(wallet.restoreFirst(`${PHRASE}s`)).rejects.toThrow('That is not a valid recovery phrase.')
  expect(wallet.sources).toEqual([])
})

test('a Yours wallet inside another phrase is offered once, and not while the chain is silent', async () => {
  const silent = before(null)
  await silent.createNativeWallet('Quenrix', PHRASE)
  expect(await silent.yoursHidden()).toEqual({ found: [], checked: [] })

  const wallet = before([addressAt(YOURS_IDENTITY_PATH)])
  const { source } = await wallet.createNativeWallet('Quenrix', PHRASE)
  const { source: other } = await wallet.createNativeWallet('Other')
  const offer = { sourceId: source.id, label: 'Quenrix', identityAddress: addressAt(YOURS_IDENTITY_PATH) }
  expect(await wallet.yoursHidden()).toEqual({ found: [offer], checked: [other.id] })
  const yours = await wallet.addYoursFrom(source.id)
  expect(wallet.identityAddressOf(yours.id)).toBe(offer.identityAddress)
  expect((await wallet.yoursHidden([other.id])).found).toEqual([])
  await expect(wallet.addYoursFrom(source.id)).rejects.toThrow('That Yours identity is already a wallet here.')
  await expect(wallet.addYoursFrom(yours.id)).rejects.toThrow('"Yours" has no Yours identity of its own to add.')
  expect(() => wallet.markAsQuenrix(yours.id)).toThrow('"Yours" keeps its identity on another path')
})
