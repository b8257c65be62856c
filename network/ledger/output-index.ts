import { type Form, payeesOf } from './payees.ts'
import type { Output } from './records.ts'

/** Finds outputs by their script, and scripts by the addresses they name. */
export class OutputIndex {
  readonly #outputs = new Map<string, Set<Output>>()
  readonly #scripts = new Map<string, Map<string, Form>>()

  add(output: Output): void {
    const known = this.#outputs.get(output.scriptHash)
    if (known) {
      known.add(output)
      return
    }
    this.#outputs.set(output.scriptHash, new Set([output]))
    for (const { hash, form } of payeesOf(output.script)) {
      const scripts = this.#scripts.get(hash) ?? new Map<string, Form>()
      this.#scripts.set(hash, scripts.set(output.scriptHash, form))
    }
  }

  remove(output: Output): void {
    this.#outputs.get(output.scriptHash)?.delete(output)
  }

  /**
   * Every output with this script, spent or not, in the order in which the ledger took them; null when there never was
   * one.
   */
  withScript(scriptHash: string): ReadonlySet<Output> | null {
    return this.#outputs.get(scriptHash) ?? null
  }

  /** The scripts that pay or name the holder of an address (its 20 bytes as hex), by script hash. */
  scriptsOf(addressHash: string): ReadonlyMap<string, Form> {
    return this.#scripts.get(addressHash) ?? new Map()
  }
}
