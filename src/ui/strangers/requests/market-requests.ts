// Lets a site use the market for its user. The market itself asks the user before it does something. Only two things
// are asked here: whether the site may know who the user is, and whether it may see where a buyer lives.
import { forKnownUser, postRequests } from './post-requests.ts'
import { type Asking, type Question, type RequestTable, row } from './request.ts'

const ask = (type: string, question?: (page: Asking) => Question) =>
  row({
    check: (fields) => ({ ...fields, type }),
    ...(question && { question: (_: unknown, page: Asking) => question(page) }),
    load: async () => {
      const { marketAsk } = await import('#people/market/sites/market-ask.ts')
      return (fields, page) => marketAsk(fields, page.ask)
    },
  })

const plain = ['sell', 'buy', 'offer', 'accept', 'bid', 'delist', 'step', 'shop'].map((name) => `market-${name}`)

export const marketRequests: RequestTable = {
  ...Object.fromEntries(plain.map((type) => [type, forKnownUser(ask(type))])),

  /** { seller } → { listings } */
  'market-items': ask('market-items'),

  /** { } → { address }: the address of the user's identity */
  'market-me': postRequests.who,

  /** { order } → { address }: where the buyer wants the order shipped */
  'market-shipping': ask('market-shipping', ({ name }) => ({
    title: `Show ${name} where to ship an order?`,
    detail: 'It reads the address that the buyer sealed for you alone.',
  })),
}
