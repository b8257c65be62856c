// One long run: its people, what they were told of their payments, and functions that choose at random.
import { vi } from 'vitest'
import type { Network } from '../../../network/open.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { stranger } from '../payments/on-chain.testing.ts'
import type { Person } from './people.testing.ts'

export const MINUTE = 60_000

/** A payment and what its payer was told of it. */
export interface PaymentNote {
  /** The person who paid; null if they paid from another device. */
  payer: Person | null
  to: string
  /** No two payments to one address have the same amount. */
  satoshis: number
  told: 'sent' | 'not sent' | 'unsure'
  txid?: string
}

export interface Run {
  network: Network
  /** `next(5)` returns 0 to 4. */
  next: (below: number) => number
  people: readonly [Person, Person]
  payments: PaymentNote[]
  listings: { seller: Person; lock: string }[]
  /** Origins of pieces that somebody melted. */
  melted: Set<string>
  /** Steps after which a wallet no longer showed what it still had. */
  lost: { step: string; lost: string[] }[]
  /** Steps after which a wallet showed what had been spent long before. */
  spent: { step: string; spent: string[] }[]
}

/** Steps, each under a name that says what happens. */
export type Steps = Record<string, (run: Run) => Promise<unknown>>

export const pass = (minutes: number) => void vi.setSystemTime(Date.now() + minutes * MINUTE)

export const one = <Item>({ next }: Run, list: readonly Item[]): Item | undefined => list[next(list.length)]

export const somebody = ({ next, people }: Run): Person => people[next(2) === 0 ? 0 : 1]

const theOther = ({ people }: Run, person: Person): Person => people[person === people[0] ? 1 : 0]

/** One of somebody's wallets. */
export function someWallet(run: Run): { wallet: MasterWallet; sourceId: string } {
  const { wallet } = somebody(run)
  return { wallet, sourceId: one(run, wallet.sources)?.id ?? '' }
}

/** An address of one of a person's wallets, sometimes a new one. */
export async function addressOf(run: Run, { wallet }: Person): Promise<string> {
  const source = one(run, wallet.sources)
  return (await wallet.receiveAddress(source?.id, { fresh: run.next(3) === 0 })).address
}

export const payee = (run: Run, payer: Person): Promise<string> => {
  const who = run.next(4)
  if (who === 0) return addressOf(run, payer)
  return who === 1 ? stranger() : addressOf(run, theOther(run, payer))
}

export function noteFor({ next, payments }: Run, payer: Person | null, to: string): PaymentNote {
  // No amount comes twice among the first ten thousand payments.
  const satoshis = 10_000 * next(3) + 1_000 + payments.length
  const note: PaymentNote = { payer, to, satoshis, told: 'unsure' }
  payments.push(note)
  return note
}
