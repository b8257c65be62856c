// Makes the wallet's methods out of functions that take the wallet first.
import type { MasterWallet } from './master-wallet.ts'
import { EngineState } from './state.ts'

/** Turns `learnToken(wallet, id)` into the method `wallet.learnToken(id)`. */
export const method = <Args extends unknown[], Result>(operation: (wallet: MasterWallet, ...args: Args) => Result) =>
  function (this: MasterWallet, ...args: Args): Result {
    return operation(this, ...args)
  }

type Group<Methods> = new () => Methods
type AllOf<Groups extends unknown[]> = Groups extends [infer First, ...infer Rest] ? First & AllOf<Rest> : unknown

/**
 * Builds the engine's class from its state and the methods of all groups. The groups have to be classes: with plain
 * objects, functions that call each other through the wallet would have circular types.
 */
export function engineWith<Groups extends object[]>(
  ...groups: { [Place in keyof Groups]: Group<Groups[Place]> }
): new (
  ...args: ConstructorParameters<typeof EngineState>
) => EngineState & AllOf<Groups> {
  class Engine extends EngineState {}
  const fields = new EngineState(null, 'main')
  for (const Methods of groups)
    for (const [name, method] of Object.entries(new Methods())) {
      if (name in fields || name in Engine.prototype) throw new Error(`Two members of the wallet are called ${name}.`)
      Object.defineProperty(Engine.prototype, name, { value: method, writable: true, configurable: true })
    }
  return Engine as new (
    ...args: ConstructorParameters<typeof EngineState>
  ) => EngineState & AllOf<Groups>
}
