/*
 * Runs makeCollection against a fake wallet and a fake network, to see that a retry resumes what
 * was begun. The fake network notes the path of each POST, gives a queued failure once, and
 * otherwise answers with success. Its counter, its notes and the collection's status start afresh
 * before each test.
 */
import '../../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { makeCollection, NEW_COLLECTION } from './make.ts'

const picture = (name: string) => ({ name, weight: 10, file: new File([name], `${name}.png`) })
/**
 * All calls must share this one array: makeCollection remembers unfinished work by the array
 * itself, so an equal copy would start a new collection.
 */
const LAYERS = [{ name: 'Sky', variants: [picture('dusk'), picture('night')] }]
const FORM = { ...NEW_COLLECTION, name: 'Ducks' }

let made: number
let asked: string[]
/** Path → the bad answer that the network gives there, but only once. */
const failures = new Map<string, () => Response>()
let status: string
let putBack: () => void

beforeEach(() => {
  ;[made, asked, status] = [0, [], 'draft']
  fakeFacade({ wallet: { identityAddress: IDENTITY, signRecord: { p: '', pub: '02', sig: 'aa' } } })
  putBack = useRequest(async (url, init) => {
    const path = url.replace(/^.*\/api\/collections/, '')
    if (init?.method !== 'POST') return Response.json({ collection: { id: 'ducks', name: 'Ducks', status } })
    asked.push(path)
    const fail = failures.get(path)
    failures.delete(path)
    // This happens even if a failure is queued for the path, so a publish can work while its
    // answer is lost.
    if (path.endsWith('/publish')) status = 'live'
    return fail?.() ?? Response.json({ id: path === '' ? `ducks${++made}` : '' })
  })
})
afterEach(() => putBack())

const make = () => makeCollection(FORM, LAYERS, { width: 24, height: 24 }, () => {})
const refuse =
  (status: number, error = '') =>
  () =>
    Response.json({ error }, { status })

test('if making a collection fails, the next try finishes the same one, and no second one goes live', async () => {
  failures.set('/ducks1/variant', refuse(503))
  await expect(make()).rejects.toThrow('The network answered 503.')
  // The collection goes live, but the answer is lost.
  failures.set('/ducks1/publish', refuse(504))
  expect(await make()).toBe('ducks1')
  // One outline, then dusk twice because its first upload failed, then night, and a single
  // publish.
  expect(asked).toEqual(['', '/ducks1/variant', '/ducks1/variant', '/ducks1/variant', '/ducks1/publish'])
  // Using the same folder again makes another collection, and a third one if the second is deleted half-way.
  failures.set('/ducks2/variant', refuse(503))
  await expect(make()).rejects.toThrow('The network answered 503.')
  // Unlike the 503, this answer makes makeCollection forget ducks2, so the try after it posts a
  // new outline and gets ducks3.
  failures.set('/ducks2/variant', refuse(404, 'There is no such collection.'))
  await expect(make()).rejects.toThrow('There is no such collection.')
  expect(await make()).toBe('ducks3')
})
