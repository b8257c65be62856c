// MNEE's service, reached through the reader.
import { everyOutput } from '#chain/tokens/every-output.ts'
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { deadline, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'
import { type FeeBand, MNEE_TOKEN_ID } from '../catalogue/mnee-amounts.ts'

const PATIENCE_MS = 30_000
const CONFIG_MS = 600_000
const PAGE_SIZE = 100

interface MneeConfig {
  /** The co-signer's public key, hex. */
  approver: string
  feeAddress: string
  fees: FeeBand[]
}

export interface MneeCoin {
  txid: string
  vout: number
  units: number
}

export class MneeService {
  readonly #reader: string
  readonly #fetcher: Request
  /**
   * Set only after configIn has accepted an answer, so a failed or refused fetch leaves the last
   * value as it was.
   */
  #config: { at: number; config: MneeConfig } | null = null

  constructor(reader: string, fetcher: Request = request) {
    this.#reader = reader
    this.#fetcher = fetcher
  }

  /**
   * Resolves with the parsed body of a successful answer and throws a Failure otherwise: 'busy' if
   * the request failed or the status is 500 or more, 'refused' for other error statuses. So a 404
   * is 'refused' and a 503 is 'busy'.
   */
  async ask(path: string, init?: RequestInit): Promise<unknown> {
    // `init` is spread last, so a signal given there replaces the deadline.
    const asking = this.#fetcher(`${this.#reader}/api/mnee${path}`, { signal: deadline(PATIENCE_MS), ...init })
    const answer = await asking.catch((cause) => {
      throw new Failure('busy', 'MNEE could not be reached. Try again in a minute.', { cause })
    })
    // A body that is not JSON becomes an empty object. With a successful status that object is
    // returned, so callers must check the shape themselves, as coins and configIn do.
    const json: unknown = await answer.json().catch(() => ({}))
    if (answer.ok) return json
    const error = pick(json, 'error')
    const words = typeof error === 'string' && error ? error : `MNEE answered ${answer.status}`
    throw new Failure(answer.status < 500 ? 'refused' : 'busy', words)
  }

  post(path: string, body: unknown): Promise<unknown> {
    const headers = { 'content-type': 'application/json' }
    return this.ask(path, { method: 'POST', headers, body: JSON.stringify(body) })
  }

  async config(): Promise<MneeConfig> {
    if (this.#config && now() - this.#config.at < CONFIG_MS) return this.#config.config
    const config = configIn(await this.ask('/config'))
    this.#config = { at: now(), config }
    return config
  }

  /** The MNEE outputs of an address. */
  async coins(address: string): Promise<MneeCoin[]> {
    const rows = await everyOutput(PAGE_SIZE, async (page) => {
      // The service is asked for a page number one higher than the one everyOutput passes.
      const read = await this.post('/utxos', { addresses: [address], page: page + 1, size: PAGE_SIZE })
      // Without a list, the answer is broken. It does not mean that the address is empty.
      if (!Array.isArray(read)) throw new Failure('busy', 'MNEE did not list its coins. Try again in a minute.')
      return read
    })
    return rows.flatMap((row) => coinIn(row, address))
  }
}

function configIn(answer: unknown): MneeConfig {
  const [tokenId, approver, feeAddress, fees] = ['tokenId', 'approver', 'feeAddress', 'fees'].map((name) =>
    pick(answer, name),
  )
  // A compressed public key in hex: 02 or 03, then 64 digits. It ends up in the locks that
  // buildTransfer makes, so any other form is refused here.
  const isMnee = tokenId === MNEE_TOKEN_ID && typeof approver === 'string' && /^0[23][0-9a-f]{64}$/i.test(approver)
  if (!isMnee || !looksLikeAddress(feeAddress) || !Array.isArray(fees))
    throw new Failure('refused', "MNEE answered with a config that is not MNEE's.")
  // A malformed fee band is dropped without refusing the whole config.
  return { approver, feeAddress, fees: fees.filter(isBand) }
}

const isBand = (band: unknown): band is FeeBand =>
  ['min', 'max', 'fee'].every((name) => Number.isSafeInteger(pick(band, name)) && Number(pick(band, name)) >= 0)

/**
 * Returns one coin or none, so that flatMap skips the rows that do not count.
 */
function coinIn(row: unknown, address: string): MneeCoin[] {
  const token = pick(row, 'data', 'bsv21')
  const owner = pick(row, 'data', 'cosign', 'address')
  const op = String(pick(token, 'op')).toLowerCase()
  // An amount of "1500" becomes 1500. A missing one becomes NaN, which the check for a safe
  // integer below turns away.
  const units = Number(pick(token, 'amt'))
  const txid = pick(row, 'txid')
  const vout = pick(row, 'vout')
  if (pick(token, 'id') !== MNEE_TOKEN_ID || !['transfer', 'deploy+mint'].includes(op)) return []
  // A row that names no owner is kept; one that names another address is dropped.
  if (!(Number.isSafeInteger(units) && units > 0) || (owner && owner !== address)) return []
  return typeof txid === 'string' && typeof vout === 'number' ? [{ txid, vout, units }] : []
}
