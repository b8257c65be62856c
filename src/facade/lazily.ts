import { Failure, messageOf, plainErrorText } from '#common/errors.ts'

type Asynchronous = (...args: never[]) => Promise<unknown>

type Load = () => Promise<unknown>

const files: Load[] = []

/**
 * Loads the modules that no call has needed yet. Without them, users who lose the connection could not open the wallet
 * or see their recovery phrase. Loads one after another, so that the user's own requests don't have to wait.
 */
export async function loadAhead(first: readonly Load[] = []): Promise<void> {
  let isWhole = true
  for (const load of [...first, ...files])
    await load().catch(() => {
      isWhole = false
    })
  if (!isWhole) addEventListener('online', () => void loadAhead(first), { once: true })
}

/**
 * Returns a group's members before their module is loaded. The module loads at the first call, if `loadAhead` has not
 * loaded it by then. Members are the module's exported functions of the same names:
 * `lazily(['lock', 'unlock'], () => import('./vault/operations.ts'))`.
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

/** Fails with the code "refused": nothing was done, so nothing was paid either. */
export function notBegun(cause: unknown): never {
  throw new Failure('refused', plainErrorText(messageOf(cause)), { cause })
}
