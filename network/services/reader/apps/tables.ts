// Tables that anybody may read: who holds the most, and what the indexer knows of one thing.
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { deedsOf } from '../land.ts'
import { findPerson, people } from '../people/directory.ts'
import { recordsOf } from '../records/index.ts'
import type { AppService } from './apps.ts'

/** The holders, those with the most first. */
function ranked(world: World, held: ReadonlyMap<string, number>) {
  const known = people(world)
  const total = [...held.values()].reduce((sum, count) => sum + count, 0)
  // Equal counts keep the order in which they were added, yet still get ranks of their own. Counts
  // of 3, 1 and 1 give a total of 5, ranks 1, 2 and 3, and shares of 0.6, 0.2 and 0.2. With
  // nothing held the total is 0, but then there is no row to divide for.
  const holders = [...held]
    .sort(([, a], [, b]) => b - a)
    .map(([addr, count], at) => {
      // A holder whom the directory does not know stays in the list, with null for number and
      // name.
      const { number = null, name = null } = known.get(addr) ?? {}
      return { rank: at + 1, number, name, addr, count, share: count / total }
    })
  return { holders, total }
}

export const tables: AppService<object> = {
  desk: () => ({}),
  routes: (world) => ({
    'GET /api/richlist/numbers': () =>
      ranked(world, new Map([...world.numbers].map(([address, numbers]) => [address, numbers.length]))),
    'GET /api/richlist/land': () => {
      // Each deed counts once for its founder.
      const held = new Map<string, number>()
      for (const { founder } of deedsOf(world).values()) held.set(founder, (held.get(founder) ?? 0) + 1)
      return ranked(world, held)
    },
    'GET /api/quelvistor/search': ({ query }) => {
      const asked = (query.get('q') ?? '').trim()
      // The order of the tests matters: a transaction first, then a block, then a person. An id in
      // the right form that the chain does not have falls through to the directory, as does a
      // height above the tip.
      if (/^[0-9a-f]{64}$/.test(asked) && world.main.tx(asked)) return { go: `/quelvistor/tx/${asked}` }
      if (/^\d+$/.test(asked) && Number(asked) <= world.main.tip.height) return { go: `/quelvistor/block/${asked}` }
      const person = findPerson(world, asked)
      if (person) return { go: `/quelvistor/address/${person.addr}` }
      return { error: 'Nothing by that name, address, transaction or block.' }
    },
    'GET /api/quelvistor/txinfo/:txid': ({ part }) => {
      const tx = world.main.tx(part('txid'))
      if (!tx) throw new Refused(404, { error: 'There is no such transaction.' })
      // The height is null as long as the transaction is in no block.
      return { txid: tx.txid, height: tx.block?.height ?? null, records: recordsOf(tx).map(({ record }) => record) }
    },
    'GET /api/quelvistor/address/:address': ({ part }) =>
      people(world).get(part('address')) ?? { addr: part('address') },
    'GET /api/quelvistor/block/:height': ({ part }) => ({ height: Number(part('height')) }),
  }),
}
