// A Saito node. On its socket both sides prove their keys before it takes a payment.
import type { WebSocket } from 'ws'
import { saitoKey } from '#chains/keys/chain-keys.ts'
import { signSaito, verifySaito } from '#chains/saito/transaction.ts'
import { joinBytes, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { randomBytes } from '#common/random.ts'
import type { SaitoLedger } from '../../chains/saito.ts'
import type { Faults, Service } from '../../service.ts'

/**
 * Derived from a fixed text, so the node has the same key in every run.
 */
const node = saitoKey(sha256(utf8('the node of the local Saito')))

const CHALLENGE = 1
const RESPONSE = 2
const TRANSACTION = 4

/**
 * Each socket has its own state: the random challenge that the caller must sign, and the caller's
 * key, which stays null until that proof succeeds. A transaction before the proof closes the
 * socket.
 */
function meet(ledger: SaitoLedger, socket: WebSocket, faults: Faults): void {
  const challenge = randomBytes(32)
  let caller: Uint8Array | null = null
  const take = (message: Uint8Array) => {
    const [kind] = message
    if (kind === CHALLENGE) {
      // Signs whatever follows the kind byte, and sends its own challenge along, so one answer
      // serves both directions.
      const signature = signSaito(node.secret, message.subarray(1))
      return socket.send(joinBytes(Uint8Array.of(RESPONSE), node.publicKey, signature, challenge))
    }
    if (kind === RESPONSE) {
      // Byte 0 is the kind, bytes 1 to 33 are the key and bytes 34 to 97 the signature.
      const key = message.slice(1, 34)
      if (!verifySaito(key, challenge, message.subarray(34, 98))) return socket.close()
      caller = key
    }
    if (kind !== TRANSACTION) return
    if (!caller) return socket.close()
    // A refusal is thrown to the message handler, which closes the socket without saying why.
    ledger.accept(message.slice(1), caller, node.publicKey)
    // The ledger has the payment by now, so this loses only the sign that it was taken.
    if (faults.loseAnswer) socket.terminate()
  }
  socket.on('message', (data: Buffer) => {
    try {
      // Copies into a plain array, whose `slice` copies again. On a Buffer, `slice` would share
      // memory with the received message.
      take(Uint8Array.from(data))
    } catch {
      // The node gives no reasons.
      socket.close()
    }
  })
}

export const saito: Service = {
  names: ['saito'],
  // Replaces only the first `http`, so `https` would become `wss`.
  hosts: (at) => ({ saito: at('saito'), saitoSocket: `${at('saito').replace('http', 'ws')}/wsopen` }),
  routes: ({ chains: { saito } }) => ({
    'GET /options': () => ({ consensus: { genesis_period: saito.genesisPeriod } }),
    'GET /balance/:address': ({ part }) => new Response(saito.snapshot(part('address'))),
  }),
  sockets: ({ chains }) => ({ '/wsopen': (socket, faults) => meet(chains.saito, socket, faults) }),
}
