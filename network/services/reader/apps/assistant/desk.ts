// The assistant's books: who asked, what they owe, and what tests want to happen.
import type { World } from '../../../../world.ts'
import { HOUSE_ADDRESS } from '../../house.ts'
import { answerOf, type Reply, type Step } from './brain.ts'
import { type Mind, newMind } from './mind.ts'

interface Account {
  /** Answers today. */
  asked: number
  /** Satoshis owed. */
  tab: number
  /** Payments that were counted. */
  paid: Set<string>
}

export class AssistantDesk {
  up = true
  nodes = 12
  busy = 3
  freePerDay = 3
  /** Satoshis for an answer, and how much may be owed before the next one. */
  price = 24_000
  tabMax = 48_000
  /** Whether the tab is asked for at the end of an answer, instead of before the next one. */
  asksAtEnd = false
  wordsPerSecond = 40
  /** Every request for an answer, and every search, as they came. */
  readonly heard: string[] = []
  readonly searched: string[] = []
  reply: (question: string, steps: readonly Step[]) => Reply = answerOf
  readonly mind: Mind = newMind()
  /** Tokens for continuing an answer that were not used yet, and the address that each belongs to. */
  readonly tokens = new Map<string, string>()
  readonly #accounts = new Map<string, Account>()

  account(address: string): Account {
    const account = this.#accounts.get(address) ?? { asked: 0, tab: 0, paid: new Set() }
    this.#accounts.set(address, account)
    return account
  }

  get people(): number {
    return this.#accounts.size
  }

  get answers(): number {
    return [...this.#accounts.values()].reduce((sum, { asked }) => sum + asked, 0)
  }

  free(address: string): number {
    return Math.max(0, this.freePerDay - this.account(address).asked)
  }

  /** Whom the tab is paid to: all of it goes to the house. */
  payTo(address: string): { address: string; sats: number }[] {
    return [{ address: HOUSE_ADDRESS, sats: this.account(address).tab }]
  }

  /**
   * Takes a payment off the tab, but only once, and returns what is still owed; null if the chain does not know the
   * payment.
   */
  take({ main }: Pick<World, 'main'>, address: string, txid: string): number | null {
    const account = this.account(address)
    const tx = main.tx(txid)
    if (!tx) return null
    if (!account.paid.has(txid)) {
      const lock = main.lockOf(HOUSE_ADDRESS).join()
      const paid = tx.outputs.filter(({ script }) => script.join() === lock)
      account.tab = Math.max(0, account.tab - paid.reduce((sum, { satoshis }) => sum + satoshis, 0))
      account.paid.add(txid)
    }
    return account.tab
  }
}
