import { Failure, messageOf, plainErrorText } from '#common/errors.ts'

type Asynchronous = (...args: never[]) => Promise<unknown>

type Load = () => Promise<unknown>

const files: Load[] = []

/** Has `loadAhead` begin with this. */
export function firstAhead<Code extends Load>(load: Code): Code {
  files.unshift(load)
  return load
}

/**
 * Loads what no call has asked for yet, one after another: a browser may lose the line to the app's files at any time, and whoever
 * uses it wants to open the wallet and see its recovery phrase all the same.
 */
export async function loadAhead(): Promise<void> {
  let isWhole = true
  for (const load of files)
    await load().catch(() => {
      isWhole = false
    })
  if (!isWhole) addEventListener('online', () => void loadAhead(), { once: true })
}

/**
 * A group's members by name, at once; the module that does the work loads at the first call. Members are the module's
 * exported functions of the same names: `lazily(['status', 'unlock'], () => import('./vault/operations.ts'))`.
 */
export function lazily<Module extends object, Name extends keyof Module & string>(
  names: readonly Name[],
  load: () => Promise<Module>,
): Pick<Module, Name> {
  files.push(load)
  const members = names.map((name) => [
    name,
    async (...args: never[]) => {
      const module = await load().catch(notBegun)
      const member = module[name] as Asynchronous
      return member(...args)
    },
  ])
  return Object.fromEntries(members) as Pick<Module, Name>
}

/** Nothing was done, so nothing was paid either. */
function notBegun(cause: unknown): never {
  throw new Failure('refused', plainErrorText(messageOf(cause)), { cause })
}
