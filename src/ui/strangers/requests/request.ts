// What a stranger's page may ask of the app: a table, with a row for each kind of request.
import { Failure } from '#common/errors.ts'

export interface Question {
  readonly title: string
  readonly detail: string
  /** Makes the button for yes red, for example for a payment. */
  readonly danger?: boolean
  /** The name of the page that asks. */
  readonly from?: string
  /** Aborted when the page that asked is gone. Then take the question off the screen. */
  readonly gone?: AbortSignal
}

/** The page that asks. */
export interface Asking {
  /** What to call the page when the user is asked: its own name in quotes or, if it has none, "This page on chain". */
  readonly name: string
  /**
   * What the page was opened as: the outpoint of a site on chain, or "tod:" and a small app's name. For every .void
   * site, this is just "void:", and `voidKey` says which site it is.
   */
  readonly address: string
  /** Whether the page's content was checked against the chain, and not only taken from a server. */
  readonly proven?: boolean
  /** The key of a .void site. */
  readonly voidKey?: string
  /**
   * Asks the user a question, and returns whether they said yes. The questions of a page are asked one after the other.
   * After a no, returns false for a few seconds without asking. Also returns false if the page is gone.
   */
  ask(question: Question): Promise<boolean>
  /** Tells the page something that it did not ask for: { type: 'varnok-live', d: event }. */
  tell(message: { readonly type: string; readonly [field: string]: unknown }): void
  /** Aborted when the page goes: end whatever you started for it. */
  readonly gone: AbortSignal
}

/** The message as it came. Don't trust any of its fields: a stranger wrote them. */
export type Fields = Readonly<Record<string, unknown>>

interface Answer {
  readonly value: unknown
  /** Buffers in `value` that are handed to the page without being copied. */
  readonly transfer?: readonly ArrayBuffer[]
}

export interface Request {
  /**
   * The name of the only app that may make this request. Its site must be at the outpoint that this wallet knows, even
   * if another site has replaced it.
   */
  readonly only?: string
  readonly answer: (fields: Fields, page: Asking) => Promise<Answer>
}

/** A request whose code loads when a page makes it. */
export type LateRequest = () => Promise<{ default: Request }>

export type RequestTable = Readonly<Record<string, Request | LateRequest>>

interface Row<Args> {
  only?: string
  /**
   * Checks the fields of the message, and returns what the other functions need of them. Throws if the request can't be
   * carried out; the page then gets the error's text.
   */
  check: (fields: Fields, page: Asking) => Args | Promise<Args>
  /**
   * Returns what to ask the user before the request is carried out, or null if nothing has to be asked. If the question
   * is only known later, leave this out, and ask with `page.ask` in the function that `load` returns.
   */
  question?: (args: Args, page: Asking) => Question | null
  /**
   * Loads the function that carries out the request. If the user is asked something first, this only happens after they
   * say yes.
   */
  load: () => Promise<(args: Args, page: Asking) => unknown>
}

/** Makes a row of the table. What the function from `load` returns is sent to the page. */
export const row = <Args>({ only, check, question, load }: Row<Args>): Request => ({
  ...(only && { only }),
  answer: async (fields, page) => {
    const args = await check(fields, page)
    const asked = question?.(args, page)
    if (asked && !(await page.ask(asked))) throw new Failure('declined', 'Not done.')
    const run = await load()
    if (page.gone.aborted) throw new Failure('declined', 'Not done.')
    return { value: await run(args, page) }
  },
})
