// A window.quenrix for tests and stages of screens. Give the answers that the screen needs:
//
//   const facade = fakeFacade({
//     vault: { status: { exists: true, … }, unlock: (password) => (password === 'right' ? sampleState() : wrong) },
//     wallet: { state: sampleState(), send: new Failure('short-of-coins', 'Not enough.') },
//   })
//   expect(facade.argsOf('wallet.send')).toEqual([[{ to, satoshis: 1000 }]])
//   facade.tell('onChanged', sampleState())
//
// A member that was not given fails with its name. One that is given as undefined is missing, as in a build without it.
import { announce, listen } from '#common/events.ts'
import type { Quenrix, Subscribe } from '#common/types/facade.ts'

const GROUPS = [
  'vault',
  'wallet',
  'brc100',
  'assets',
  'browser',
  'mail',
  'pay',
  'paymail',
  'chains',
  'mnee',
  'app',
  'update',
] as const
type Group = (typeof GROUPS)[number]

/** An answer, an error to fail with, or a function that makes either. */
type Answer<Member> = Member extends (...args: infer Args) => Promise<infer Result>
  ? Result | Error | ((...args: Args) => Result | Error | Promise<Result>)
  : Member

type Members<Methods> = { [Name in keyof Methods]?: Answer<Methods[Name]> | undefined }

export type FacadeAnswers = { [Name in Group]?: Members<Quenrix[Name]> } & Members<Pick<Quenrix, 'diagnostics'>>

type MemberName = { [Name in Group]: `${Name}.${keyof Quenrix[Name] & string}` }[Group] | 'diagnostics'

interface Told {
  onChanged: Quenrix['onChanged']
  onProgress: Quenrix['onProgress']
  onReading: Quenrix['onReading']
  onSending: Quenrix['onSending']
  'brc100.onCall': Quenrix['brc100']['onCall']
  'update.onTor': Quenrix['update']['onTor']
}
type DetailOf<Name extends keyof Told> = Told[Name] extends Subscribe<infer Detail> ? Detail : never

export interface FakeFacade {
  /** Every call so far. */
  calls: { member: string; args: unknown[] }[]
  /** The arguments of each call to a member. */
  argsOf(member: MemberName): unknown[][]
  /** Adds answers, or replaces those given before. */
  set(answers: FacadeAnswers): void
  /** Tells all listeners, including those of the window event with the same news. */
  tell<Name extends keyof Told>(name: Name, detail: DetailOf<Name>): void
}

export function fakeFacade(answers: FacadeAnswers = {}): FakeFacade {
  const members = new Map<string, unknown>()
  const calls: FakeFacade['calls'] = []

  const set = (given: FacadeAnswers): void => {
    for (const [name, value] of Object.entries(given)) {
      if (name === 'diagnostics') members.set(name, value)
      else for (const [member, answer] of Object.entries(value)) members.set(`${name}.${member}`, answer)
    }
  }

  const call =
    (member: string) =>
    async (...args: unknown[]): Promise<unknown> => {
      calls.push({ member, args })
      if (!members.has(member)) throw notSet(member)
      const answer = members.get(member)
      const result = typeof answer === 'function' ? await answer(...args) : answer
      if (result instanceof Error) throw result
      return result
    }

  const progress = listeners<DetailOf<'onProgress'>>()
  const appCalls = listeners<DetailOf<'brc100.onCall'>>()
  const tor = listeners<DetailOf<'update.onTor'>>()
  const subscriptions = new Map<string, unknown>([
    ['brc100.onCall', appCalls.add],
    ['update.onTor', tor.add],
    ['update.on', () => () => {}],
  ])
  const tellers: { [Name in keyof Told]: (detail: DetailOf<Name>) => void } = {
    onChanged: (state) => announce('quenrix:wallet-changed', state),
    onReading: (status) => announce('quenrix:reading', status),
    onSending: (status) => announce('quenrix:sending', status),
    onProgress: progress.tell,
    'brc100.onCall': appCalls.tell,
    'update.onTor': tor.tell,
  }

  const isMissing = (member: string): boolean => members.has(member) && members.get(member) === undefined
  const group = (name: Group): object =>
    new Proxy(
      {},
      {
        // A group that is awaited or printed is asked for members that no facade has.
        get: (_, member) => {
          if (typeof member === 'symbol' || member === 'then') return undefined
          const whole = `${name}.${member}`
          return isMissing(whole) ? undefined : (subscriptions.get(whole) ?? call(whole))
        },
        has: (_, member) => !isMissing(`${name}.${String(member)}`),
      },
    )

  set(answers)
  window.quenrix = {
    platform: 'mobile',
    ...Object.fromEntries(GROUPS.map((name) => [name, group(name)])),
    diagnostics: call('diagnostics'),
    onChanged: (listener) => listen('quenrix:wallet-changed', listener),
    onReading: (listener) => listen('quenrix:reading', listener),
    onSending: (listener) => listen('quenrix:sending', listener),
    onProgress: progress.add,
  } as Quenrix

  return {
    calls,
    argsOf: (member) => calls.filter((made) => made.member === member).map(({ args }) => args),
    set,
    tell: (name, detail) => tellers[name](detail),
  }
}

/** Also writes to the console, because a screen may swallow the failure. */
function notSet(member: string): Error {
  const error = new Error(`window.quenrix.${member} was called but this test did not set it`)
  console.error(error.message)
  return error
}

function listeners<Detail>() {
  const all = new Set<(detail: Detail) => void>()
  const add: Subscribe<Detail> = (listener) => {
    all.add(listener)
    return () => all.delete(listener)
  }
  const tell = (detail: Detail): void => {
    for (const listener of [...all]) listener(detail)
  }
  return { add, tell }
}
