/*
 * Checks which name ownMailAddress picks by writing records for two people to a test network and
 * asking through its hosts.
 */
import { afterAll, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { writeRecord } from '../../../network/neighbours.ts'
import { openNetwork } from '../../../network/open.ts'
import { person, personKey } from '../../../test/person.ts'
import { mailAddress, ownMailAddress } from './texts.ts'

const network = await openNetwork()
setHosts(network.hosts)
afterAll(() => network.close())

test("the user's own address is one that leads to them", async () => {
  const ann = person('ann')
  for (const { address, pub } of [ann, person('kofi')]) network.reader.keys.set(address, pub)
  // Kofi holds this name, so a lookup of "kofi" gives his key. Ann's profile name Kofi then fails
  // leadsTo, and her payment address is expected.
  await writeRecord(network, personKey('kofi'), { p: 'morvik-name', name: 'kofi' })
  await writeRecord(network, personKey('ann'), { p: 'morvik-profile', name: 'Kofi' })
  expect(await ownMailAddress(ann.address)).toBe(mailAddress(ann.address))
  await writeRecord(network, personKey('ann'), { p: 'morvik-name', name: 'ann' })
  expect(await ownMailAddress(ann.address)).toBe(mailAddress('ann'))
})
