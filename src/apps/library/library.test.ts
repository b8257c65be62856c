import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { type AddForm, bytesToPut, shelfFor } from './adding/add-form.ts'
import { recipientOf } from './piece/recipient.ts'

test('an address is used as it was typed; the network is asked for names and numbers alone', async () => {
  const asked: string[] = []
  answerRequests(async (url) => {
    asked.push(url.slice(url.lastIndexOf('/') + 1))
    if (url.endsWith('%24bob')) return Response.json({ address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' })
    return Response.json(url.endsWith('%2377') ? { error: 'nobody has #77' } : {}, { status: 404 })
  })
  expect(await recipientOf(` ${IDENTITY.address} `)).toBe(IDENTITY.address)
  expect(asked).toEqual([])
  expect(await recipientOf('$bob')).toBe('1BoatSLRHtKNngkdXEeobR76b53LETtpyT')
  await expect(recipientOf('#77')).rejects.toThrow('Nobody has #77')
  // One letter is wrong: it is no address, and nobody is called so.
  const mistyped = IDENTITY.address.replace('V', 'W')
  await expect(recipientOf(mistyped)).rejects.toThrow(`Could not find ${mistyped}.`)
})

const form = (size: number, type: string, change: Partial<AddForm> = {}): AddForm => ({
  ...{ name: '', tags: '', isPrivate: false, shrink: true, ...change },
  file: { name: 'a', size, type } as File,
})

test.each<[AddForm, number, string]>([
  [form(3_000_000, 'image/png'), 1_048_576, 'pictures'],
  [form(3_000_000, 'image/png', { shrink: false, isPrivate: true }), 3_000_000, 'private'],
  [form(3_000_000, 'image/gif'), 3_000_000, 'pictures'],
  [form(900_000, 'image/jpeg'), 900_000, 'pictures'],
  [form(3_000_000, 'audio/mpeg', { isPrivate: true }), 3_000_000, 'audio'],
  [form(10, ''), 10, 'files'],
])('%o puts %i bytes on the shelf %s', (given, bytes, shelf) => {
  expect([bytesToPut(given), shelfFor(given).id]).toEqual([bytes, shelf])
})
