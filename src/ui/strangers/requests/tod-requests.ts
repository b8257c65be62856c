// What small apps may ask for: to keep values and, if the user agrees, to pay, to post, to open another app and to know
// who the user is.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { count, readAs } from '#common/shape.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { quoted } from '#common/texts/quoted.ts'
import { keepTodValue, todValues } from '#people/sites/tod-values.ts'
import type { News } from '../../use-work.ts'
import { textIn } from './fields.ts'
import { postRequests } from './post-requests.ts'
import { type RequestTable, row } from './request.ts'

/** Where the values of a small app (a tod) are kept: on this device or, while it is only being tried, in memory. */
interface TodStore {
  all(): Promise<Readonly<Record<string, string>>>
  set(name: string, value: string | null): Promise<void>
}

export const storeOf = (tod: string): TodStore => ({
  all: () => todValues(tod),
  set: (name, value) => keepTodValue(tod, name, value),
})

export function triedStore(): TodStore {
  const values = new Map<string, string>()
  return {
    all: async () => Object.fromEntries(values),
    set: async (name, value) => void (value === null ? values.delete(name) : values.set(name, value)),
  }
}

const last = new WeakMap<AbortSignal, Promise<unknown>>()

/**
 * Makes the payments of an open app one after the other. If the user agreed to two equal payments at the same time, the
 * wallet would take them for one.
 */
function inTurn<Paid>(gone: AbortSignal, pay: () => Promise<Paid>): Promise<Paid> {
  const paid = (last.get(gone) ?? Promise.resolve()).then(pay, pay)
  last.set(gone, paid)
  return paid
}

export const todRequests = (store: TodStore, openApp: (id: string) => boolean): RequestTable => ({
  /** { } → { values }: everything that the app has saved, by name */
  values: row({ check: () => null, load: async () => async () => ({ values: await store.all() }) }),

  /** { name, value }: saves a text under a name. The value null deletes what was saved */
  keep: row({
    check: ({ name, value }) => {
      if (typeof name !== 'string' || name.length > 100)
        throw new Failure('invalid', 'Whatever you save needs a short name.')
      if (value !== null && typeof value !== 'string') throw new Failure('invalid', 'Only text can be saved.')
      return { name, value }
    },
    load:
      async () =>
      ({ name, value }) =>
        store.set(name, value),
  }),

  /** { to, sats } → { txid } */
  pay: row({
    check: (fields) => {
      const to = textIn(fields, 'to')
      const sats = readAs(count, fields.sats)
      if (!looksLikeAddress(to)) throw new Failure('invalid', 'That address cannot be paid.')
      if (!sats) throw new Failure('invalid', 'That is not an amount.')
      return { to, sats }
    },
    question: ({ to, sats }, { name }) => ({
      title: `Pay ${formatBsv(sats)} BSV for ${name}?`,
      detail: `${groupDigits(sats)} sats go to ${to}, and nobody can take them back.`,
      danger: true,
    }),
    load:
      async () =>
      async ({ to, sats }, { gone, name }) => {
        /** If the user has closed the small app, tells them how the payment ended, because the app no longer can. */
        const tellWhoLeft = (news: News) => gone.aborted && announce('quenrix:told', news)
        try {
          const { txid } = await inTurn(gone, () => window.quenrix.wallet.send({ to, satoshis: sats }))
          tellWhoLeft({ tone: 'good', text: `Paid ${formatBsv(sats)} BSV for ${name}.` })
          return { txid }
        } catch (error) {
          tellWhoLeft({ tone: 'bad', text: messageOf(error) })
          throw error
        }
      },
  }),

  /** { id }: an app of this desktop */
  'open-app': row({
    check: (fields) => textIn(fields, 'id'),
    question: (id, { name }) => ({ title: `Open an app for ${name}?`, detail: quoted(id, 80) }),
    load: async () => (id) => {
      if (!openApp(id)) throw new Failure('not-found', 'There is no such app here.')
    },
  }),

  ...postRequests,
})
