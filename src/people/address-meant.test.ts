import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { IDENTITY } from '../../test/samples.ts'
import { addressMeant } from './address-meant.ts'

test('a typed address is used as it is, and the network is only asked for names and numbers', async () => {
  const asked: string[] = []
  answerRequests(async (url) => {
    asked.push(url.slice(url.lastIndexOf('/') + 1))
    if (url.endsWith('%24bob')) return Response.json({ address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' })
    return Response.json(url.endsWith('%2377') ? { error: 'nobody has #77' } : {}, { status: 404 })
  })
  expect(await addressMeant(` ${IDENTITY.address} `)).toBe(IDENTITY.address)
  expect(asked).toEqual([])
  expect(await addressMeant('$bob')).toBe('1BoatSLRHtKNngkdXEeobR76b53LETtpyT')
  await expect(addressMeant('#77')).rejects.toThrow('Nobody has #77')
  // With one wrong letter, the text is neither an address nor anybody's name.
  const mistyped = IDENTITY.address.replace('V', 'W')
  await expect(addressMeant(mistyped)).rejects.toThrow(`Could not find ${mistyped}.`)
})
