/*
 * Checks what addressMeant does with typed text, against a faked network. The first test covers
 * its outcomes: an address returned without a request, a name that resolves, and the different
 * failures. The second covers the spellings of names and numbers, and asks personCalled about the
 * same text, so that the person shown and the address found agree.
 */
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { IDENTITY } from '../../test/samples.ts'
import { addressMeant } from './address-meant.ts'
import { personCalled } from './known-person.ts'

test('a typed address is used as it is, and the network is only asked for names and numbers', async () => {
  const asked: string[] = []
  answerRequests(async (url) => {
    asked.push(url.slice(url.lastIndexOf('/') + 1))
    if (url.endsWith('%24bob')) return Response.json({ address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' })
    if (url.endsWith('%23101')) return new Response('', { status: 429 })
    // A reason in the body is passed on with a capital letter; an empty body leads to "Could not
    // find".
    return Response.json(url.endsWith('%2377') ? { error: 'nobody has #77' } : {}, { status: 404 })
  })
  expect(await addressMeant(` ${IDENTITY.address} `)).toBe(IDENTITY.address)
  expect(asked).toEqual([])
  expect(await addressMeant('$bob')).toBe('1BoatSLRHtKNngkdXEeobR76b53LETtpyT')
  await expect(addressMeant('#77')).rejects.toThrow('Nobody has #77')
  // The network was asked too often: that says nothing about #101.
  await expect(addressMeant('#101')).rejects.toThrow('The network answered 429.')
  // With one wrong letter, the text is neither an address nor anybody's name.
  const mistyped = IDENTITY.address.replace('V', 'W')
  await expect(addressMeant(mistyped)).rejects.toThrow(`Could not find ${mistyped}.`)
})

// The sign decides only in part: "#bob" loses it, since bob is no number, while "$101" keeps it
// and stays a name. Arabic digits become 101.
test.each([
  ['101', '#101'],
  ['101@wallet.invalid', '#101'],
  ['bob@Wallet.invalid', 'bob'],
  ['#bob', 'bob'],
  ['$101', '$101'],
  ['#١٠١', '#101'],
])('%s is looked up as %s, who is also the person shown beside it', async (typed, asked) => {
  // Only the exact expected path gets an address. Another spelling gets an empty answer, and
  // addressMeant throws.
  const putBack = answerRequests(async (url) =>
    Response.json(url.endsWith(`/api/resolve/${encodeURIComponent(asked)}`) ? { address: IDENTITY.address } : {}),
  )
  expect(await addressMeant(typed).finally(putBack)).toBe(IDENTITY.address)
  const faces = new Map([[IDENTITY.address, { h: asked === '#101' ? 'ann' : asked.replace('$', '') }]])
  const holders = [{ n: 101, at: IDENTITY.address, ids: [] }]
  expect(personCalled(typed, faces, holders)).toMatchObject({ address: IDENTITY.address })
})
