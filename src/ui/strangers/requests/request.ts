// What a page of strangers may ask of the app: a table, with a row for each kind of request.
import { Failure } from '#common/errors.ts'

export interface Question {
  readonly title: string
  readonly detail: string
  /** A yes cannot be undone, or costs something. */
  readonly danger?: boolean
  /** Whose question it is. */
  readonly from?: string
  /** Takes the question back: whoever asked is gone. */
  readonly gone?: AbortSignal
}

/** The page that asks. */
export interface Asking {
  /** What it calls itself, as the user is told it: in quotes, on one line. */
  readonly name: string
  /** What it was opened as: the outpoint of a site on chain, "void:" and its address, or "tod:" and a small app's name. */
  readonly address: string
  /** What it shows was compared with the chain, not only taken from a server. */
  readonly proven?: boolean
  /** The key of a .void site. */
  readonly voidKey?: string
  /** Puts a question to the user; those of one page come one after the other. No, once the page is gone. */
  ask(question: Question): Promise<boolean>
  /** Tells the page something that it did not ask for: { type: 'varnok-live', d: event }. */
  tell(message: { readonly type: string; readonly [field: string]: unknown }): void
  /** Aborted when the page goes: whatever was started for it ends. */
  readonly gone: AbortSignal
}

/** The message as it came: every field is a stranger's. */
export type Fields = Readonly<Record<string, unknown>>

interface Answer {
  readonly value: unknown
  /** Buffers in it that the page gets without copying. */
  readonly transfer?: readonly ArrayBuffer[]
}

export interface Request {
  /** Only the network's own app of this name may ask, opened at its known address; no successor of it. */
  readonly only?: string
  readonly answer: (fields: Fields, page: Asking) => Promise<Answer>
}

/** A request whose code loads when somebody asks. */
export type LateRequest = () => Promise<{ default: Request }>

export type RequestTable = Readonly<Record<string, Request | LateRequest>>

interface Row<Args> {
  only?: string
  /** Reads the message, and throws one sentence for what cannot be done. */
  check: (fields: Fields, page: Asking) => Args | Promise<Args>
  /** What the user is asked before it is done; null: nothing. Without it the function asks, by `page.ask`. */
  question?: (args: Args, page: Asking) => Question | null
  /** Loads what does it, when somebody asks for the first time. */
  load: () => Promise<(args: Args, page: Asking) => unknown>
}

/** A row of the table. What its function gives is the answer's value. */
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
