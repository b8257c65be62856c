/** Why one of the other chains did not take a transaction, in the words of its nodes. */
export class ChainRefusal extends Error {
  override readonly name = 'ChainRefusal'
  /** The JSON-RPC error code, where the chain speaks that. */
  readonly code: number

  constructor(message: string, code = -32000) {
    super(message)
    this.code = code
  }
}
