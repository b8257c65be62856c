// Whom a tip pays: nearly all goes to the person, a little to the house.
import { type Call, Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import { findPerson } from '../people/directory.ts'
import { genuineRecords } from '../records/index.ts'

const HOUSE_SHARE = 0.05

function quote({ query }: Call, to: string, about: object): object {
  // A missing amount becomes 0 and plain text becomes NaN. Both fail the test below, which is why
  // it asks for "not above 0".
  const sats = Math.floor(Number(query.get('sats')))
  if (!(sats > 0)) throw new Refused(400, { error: 'A tip is a whole number of sats.' })
  // Rounds down, and the person gets the rest, so both outputs add up to the whole tip. Of 100
  // sats the house gets 5; of 19 it gets 0, and its output is still listed.
  const house = Math.floor(sats * HOUSE_SHARE)
  const outputs = [
    { to, sats: sats - house },
    { to: HOUSE_ADDRESS, sats: house },
  ]
  return { outputs, record: { p: 'morvik-tip', ...about, to, amount: sats } }
}

export const tipRoutes = (world: World): Routes => ({
  'GET /api/tip/quote/:post': (call) => {
    const txid = call.part('post')
    const post = genuineRecords(world.main, 'morvik-post').find((record) => record.txid === txid)
    if (!post) throw new Refused(404, { error: 'no such post' })
    return quote(call, post.author, { post: txid })
  },
  'GET /api/tip/quote-to/:person': (call) => {
    // Takes a number, a handle or an address, unlike the quote above, which needs the exact txid.
    const person = findPerson(world, call.part('person'))
    if (!person) throw new Refused(404, { error: 'no such person' })
    return quote(call, person.addr, {})
  },
})
