import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readCollection, readCollections } from '#apps/mint/collections/collection.ts'
import { mintPiece } from '#apps/mint/collections/minting.ts'
import { makeCollection, NEW_COLLECTION } from '#apps/mint/making/make.ts'
import { sigilV1ScriptHex } from '#chain/scripts/sigil-token.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { fromBase64, utf8 } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { setHosts } from '#common/hosts.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { type Network, openNetwork } from '../../../open.ts'

/**
 * The same small picture serves for each variant; only the file names differ.
 */
const DOT = fromBase64(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
)

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  // Points the app's requests at this network, so it has to come before the first call.
  setHosts(network.hosts)
})
afterAll(() => network.close())
const be = (name: string) => fakeFacade({ wallet: walletOf(network, person(name)) })

test('a collection that one user made can be minted by another until it is sold out', async () => {
  be('ann')
  const picture = (name: string) => ({ name, weight: 10, file: new File([DOT], `${name}.png`) })
  const layers = [
    { name: 'Sky', variants: [picture('day'), picture('night')] },
    { name: 'Body', variants: [picture('blue')] },
  ]
  const steps: string[] = []
  // With a supply of one, the second mint must fail.
  const form = { ...NEW_COLLECTION, name: 'Ducks', supply: '1' }
  const id = await makeCollection(form, layers, { width: 1, height: 1 }, (step) => steps.push(step))
  // Three uploads, one per variant: day, night and blue.
  expect(steps.slice(-2)).toEqual(['Uploading 3 of 3…', 'Publishing…'])

  be('bob')
  const [ducks] = await readCollections()
  if (!ducks) throw new Error('It is not live.')
  // The two cuts add up to the price of 100,000: a tenth, which is above the house's minimum, and
  // the rest.
  expect(ducks).toMatchObject({ id, name: 'Ducks', houseCutSats: 10_000, creatorCutSats: 90_000, width: 512 })
  // Two traits, one for each of the two layers.
  expect(await mintPiece(ducks, '', () => {})).toMatchObject({ number: 1, traits: { length: 2 } })
  await expect(mintPiece(ducks, '', () => {})).rejects.toThrow('Sold out.')
  expect(await readCollection(id)).toMatchObject({ collection: { minted: 1 }, pieces: [{ number: 1 }] })
})

test('a Sigil token is read as one that its owner can move alone', () => {
  const { address } = person('ann')
  const lock = sigilV1ScriptHex(hash160(utf8('TOLV God Tier')), address, '{"name":"Arcade"}')
  expect(parseSigilScript(lock)).toMatchObject({ version: 1, transferable: true, metadata: { name: 'Arcade' } })
  expect(() => sigilV1ScriptHex(new Uint8Array(19), address, '')).toThrow('the collection lock is a 20-byte hash')
  // Base58 has no 0, so changing the last character to one can never give an address.
  expect(() => sigilV1ScriptHex(new Uint8Array(20), `${address.slice(0, -1)}0`, '')).toThrow('not an address')
})
