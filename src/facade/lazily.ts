import { Failure, messageOf, plainErrorText } from '#common/errors.ts'

type Asynchronous = (...args: never[]) => Promise<unknown>

/**
 * A group's members by name, at once; the module that does the work loads at the first call. Members are the module's
 * exported functions of the same names: `lazily(['status', 'unlock'], () => import('./vault/operations.ts'))`.
 */
export function lazily<Module extends object, Name extends keyof Module & string>(
  names: readonly Name[],
  load: () => Promise<Module>,
): Pick<Module, Name> {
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
