// Lets a site lead its user to another page, or to a screen of the app. The user is asked first, because the site could
// put anything that it knows into the new page's address.
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { quoted } from '#common/texts/quoted.ts'
import { txidIn, wordsIn } from './fields.ts'
import { type RequestTable, row } from './request.ts'

const ADDRESS = /^(?:https?:\/\/|chain:|void:)\S+$/i

export const openRequests = {
  /** { address } */
  open: row({
    check: (fields) => {
      const address = wordsIn(fields, 'address', 2000)
      if (!ADDRESS.test(address)) throw new Failure('invalid', 'That is not an address.')
      return address
    },
    question: (address, { name }) => ({ title: `Leave ${name} for this page?`, detail: quoted(address, 2000) }),
    load: async () => (address) => announce('quenrix:open', address),
  }),

  /** { txid }: a classified ad. */
  listing: row({
    check: (fields) => txidIn(fields, 'txid', 'That is not an ad.'),
    question: (_, { name }) => ({ title: `Open an ad for ${name}?`, detail: 'It opens in Dwelm List.' }),
    load: async () => (txid) => announce('quenrix:open-listing', { txid }),
  }),

  /** { txid }: a thing on the market. */
  'market-open': row({
    check: (fields) => txidIn(fields, 'txid', 'That is not a listing.'),
    question: (_, { name }) => ({ title: `Open a listing for ${name}?`, detail: 'It opens in the Market.' }),
    load: async () => (txid) => announce('quenrix:market-open', { txid }),
  }),

  /** { subject }: opens a page of the encyclopedia for writing. */
  'dravo-write': row({
    check: (fields) => wordsIn(fields, 'subject', 120),
    question: (subject, { name }) => ({
      title: `Write about ${quoted(subject)}?`,
      detail: `${name} opens the page in Dravo. Nothing is written until you say so there.`,
    }),
    load: async () => (subject) => announce('quenrix:dravo-write', { subject }),
  }),
} satisfies RequestTable
