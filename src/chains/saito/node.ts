// A public Saito node: balances over HTTP, payments over a web socket after both sides have proved their keys.
import { blake3 } from '@noble/hashes/blake3.js'
import { type Bytes, joinBytes } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import type { SaitoKey } from '../keys/chain-keys.ts'
import { ask } from '../send/ask.ts'
import { type Holdings, readSnapshot, saitoHoldings } from './snapshot.ts'
import { firstHop, type SaitoTransaction, signSaito, txForNet, verifySaito } from './transaction.ts'

/** For how many blocks slips stay spendable, if the node does not say. */
const GENESIS_PERIOD = 80_640n

const ANSWER_WITHIN_MS = 15_000
/**
 * How long to wait for the node to hang up, which it does if it refuses a payment. If it takes one, it says nothing.
 */
const HANG_UP_WAIT_MS = 2_000

const CHALLENGE = 1
const RESPONSE = 2
const TRANSACTION = 4

async function read(path: string): Promise<string> {
  const answer = await ask(hosts.saito + path)
  if (!answer) throw new Failure('busy', 'Saito could not be reached. Try again in a minute.')
  if (!answer.ok) throw new Failure('busy', `Saito's node answered ${answer.status}. Try again in a minute.`)
  return answer.text
}

async function genesisPeriod(): Promise<bigint> {
  const options = parseJson(await read('/options').catch(() => ''))
  const period = pick(options, 'consensus', 'genesis_period')
  return Number.isSafeInteger(period) && Number(period) > 10 ? BigInt(Number(period)) : GENESIS_PERIOD
}

/** What a node says about the holdings of a key. */
export interface NodeHoldings extends Holdings {
  /** The newest block that the node knows. */
  latestBlockId: bigint
}

export async function readSaitoHoldings({ address, publicKey }: Omit<SaitoKey, 'secret'>): Promise<NodeHoldings> {
  const [text, period] = await Promise.all([read(`/balance/${address}`), genesisPeriod()])
  const snapshot = readSnapshot(text)
  return { ...saitoHoldings(snapshot, publicKey, period), latestBlockId: snapshot.latestBlockId }
}

function connect(): WebSocket {
  try {
    return new WebSocket(hosts.saitoSocket)
  } catch (cause) {
    throw new Failure('busy', 'Saito could not be reached.', { cause })
  }
}

export interface SignedSaito {
  key: SaitoKey
  tx: SaitoTransaction
  /** The newest block when the payment was made. */
  madeAt: bigint
  payee: Omit<SaitoKey, 'secret'>
  amount: bigint
}

/** Hands a signed payment to the node. If this fails with the code "busy", the node was never given the payment. */
export async function handToNode({ key, tx }: Pick<SignedSaito, 'key' | 'tx'>): Promise<void> {
  const socket = connect()
  socket.binaryType = 'arraybuffer'
  const challenge = blake3(randomBytes(32)) as Bytes
  const say = (kind: number, ...parts: Uint8Array[]) => socket.send(joinBytes(Uint8Array.of(kind), ...parts))
  const prove = (to: Uint8Array) => say(RESPONSE, key.publicKey, signSaito(key.secret, to), new Uint8Array(32))

  let given = false
  let stopTimer = () => {}
  try {
    await new Promise<void>((resolve, reject) => {
      const fail = (why: string) =>
        reject(given ? new Failure('outcome-unknown', why) : new Failure('busy', `${why} Nothing was sent.`))
      stopTimer = later(ANSWER_WITHIN_MS, () => fail("Saito's node did not answer in time."))
      socket.onopen = () => say(CHALLENGE, challenge)
      socket.onerror = () => fail('Saito could not be reached.')
      socket.onclose = () => fail("Saito's node closed the connection.")
      socket.onmessage = ({ data }: MessageEvent<unknown>) => {
        const message = data instanceof ArrayBuffer ? new Uint8Array(data) : new Uint8Array()
        if (message[0] === CHALLENGE && message.length === 33) return prove(message.subarray(1))
        if (message[0] !== RESPONSE || message.length !== 130 || given) return
        const node = message.slice(1, 34)
        if (!verifySaito(node, challenge, message.subarray(34, 98))) return fail("Saito's node did not sign as itself.")
        prove(message.subarray(98))
        given = true
        say(TRANSACTION, txForNet(tx, [firstHop(key, node, tx)]))
        stopTimer()
        stopTimer = later(HANG_UP_WAIT_MS, resolve)
      }
    })
  } finally {
    stopTimer()
    Object.assign(socket, { onopen: null, onerror: null, onclose: null, onmessage: null })
    socket.close()
  }
}
