// Finds the people whom mail and payments are for, and tells them what came to their paymail addresses.
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { signerOf } from '../signed.ts'
import { findPerson, people } from './directory.ts'

/** The domain of people's addresses, such as ann@home.example. */
export const HOME_DOMAIN = 'home.example'

export const mailRoutes = (world: World): Routes => ({
  'GET /api/mail/lookup/:local': ({ part }) => {
    const person = findPerson(world, part('local'))
    // Somebody who is found but whose public key is not known gets the same 404, since mail needs
    // the key.
    if (!person?.pub) throw new Refused(404, { error: `Nobody is ${part('local')}.` })
    return { identityKey: person.pub, mailBox: 'vykmail', name: person.name ?? person.handle, number: person.number }
  },
  'GET /api/paymail/of/:address': ({ part }) => {
    const { handle, numbers = [] } = people(world).get(part('address')) ?? {}
    return { paymails: [...(handle ? [handle] : []), ...numbers].map((name) => `${name}@${HOME_DOMAIN}`) }
  },
  'POST /api/paymail/waiting': async (call) => {
    // The payments are looked up by the key that signed, not by one named in the request. Reading
    // does not remove them: they stay until the route below is told.
    const { pub, record } = signerOf(await recordIn(call))
    if (record.p !== 'morvik-paymail') throw new Refused(400, { error: 'That is not a question for paymail.' })
    return { payments: world.paymails.waiting(pub) }
  },
  'POST /api/paymail/taken': async (call) => {
    const { pub, record } = signerOf(await recordIn(call))
    if (record.p !== 'morvik-paymail-taken') throw new Refused(400, { error: 'That is not about paymail.' })
    // `taken` is one text of outpoints, such as txid_0, with commas between them.
    world.paymails.taken(pub, String(record.taken).split(','))
    return {}
  },
})
