// The answers of WhatsOnChain, ARC and JungleBus as they document them. The form is theirs, the values are examples:
// nothing here was recorded.
import { Refused, type Routes } from '../service.ts'
import { ADDRESS, TXID } from './examples.ts'

const SCRIPT = 'b3005d46af31c4b5675b73c17579b7bd366dfe10635b7b43ac111aea5226efb6'
const row = { height: 620_539, tx_pos: 0, tx_hash: TXID, value: 1_000, isSpentInMempoolTx: false, status: 'confirmed' }
const associatedScripts = [{ script: SCRIPT, type: 'pubkeyhash' }]

/**
 * A question may name at most 20 addresses or txids. An answer about several addresses has room for 1,000 transactions
 * in blocks, 1,000 that wait, and 20 coins, for all addresses together. An address that has more comes with a page
 * token.
 */
export const explorer: Routes = {
  'POST /v1/bsv/main/addresses/history/all': () => [
    {
      address: ADDRESS,
      error: '',
      confirmed: { result: [{ tx_hash: TXID, height: 620_539 }], nextPageToken: '', error: '' },
      unconfirmed: { result: [{ tx_hash: 'ab'.repeat(32) }], error: '' },
    },
  ],
  'POST /v1/bsv/main/addresses/confirmed/balance': () => [
    { address: ADDRESS, script: SCRIPT, confirmed: 1_000, error: '', associatedScripts },
  ],
  'POST /v1/bsv/main/addresses/unconfirmed/balance': () => [
    { address: ADDRESS, script: SCRIPT, unconfirmed: -400, error: '', associatedScripts },
  ],
  'GET /v1/bsv/main/address/:address/unspent/all': () => ({
    address: ADDRESS,
    script: SCRIPT,
    result: [row],
    error: '',
    nextPageToken: '',
  }),
  'GET /v1/bsv/main/tx/:txid/:vout/spent': ({ part }) => {
    if (part('txid') !== TXID) throw new Refused(400, 'Bad Request')
    // Nothing spends the other outputs: a 404.
    return part('vout') === '0' ? { txid: 'ab'.repeat(32), vin: 2, status: 'confirmed' } : undefined
  },
  'GET /v1/bsv/main/chain/info': () => ({
    chain: 'main',
    blocks: 620_540,
    headers: 620_540,
    bestblockhash: 'cd'.repeat(32),
    difficulty: 1.5,
    mediantime: 1_580_000_000,
    verificationprogress: 1,
    pruned: false,
    chainwork: '00',
  }),
}

/** A payment that competes with another one for the same coin. It may still become "MINED". */
export const contested = {
  blockHash: '',
  blockHeight: 0,
  competingTxs: ['ef'.repeat(32)],
  extraInfo: '',
  merklePath: '',
  status: 200,
  timestamp: '2026-01-02T03:04:05Z',
  title: 'OK',
  txStatus: 'DOUBLE_SPEND_ATTEMPTED',
  txid: TXID,
}

/** ARC's words for the state of a payment, and what each means for the app that has just sent it. */
export const ARC_STATES = {
  UNKNOWN: 'open',
  QUEUED: 'open',
  RECEIVED: 'open',
  STORED: 'open',
  ANNOUNCED_TO_NETWORK: 'taken',
  REQUESTED_BY_NETWORK: 'taken',
  SENT_TO_NETWORK: 'taken',
  ACCEPTED_BY_NETWORK: 'taken',
  SEEN_IN_ORPHAN_MEMPOOL: 'refused',
  SEEN_ON_NETWORK: 'taken',
  DOUBLE_SPEND_ATTEMPTED: 'open',
  REJECTED: 'refused',
  MINED_IN_STALE_BLOCK: 'open',
  MINED: 'taken',
  // These two are words of ARC's successor.
  SEEN_MULTIPLE_NODES: 'taken',
  IMMUTABLE: 'taken',
} as const

/** ARC's answer when it refuses a payment; `status` is the HTTP status, too. */
export const arcRefusal = {
  type: 'https://bitcoin-sv.github.io/arc/#/errors?id=_463',
  title: 'Malformed transaction',
  status: 463,
  detail: 'Transaction is malformed and cannot be processed',
  instance: null,
  txid: null,
  extraInfo: 'arc error 463: failed to parse transaction',
}

export const arc: Routes = {
  'POST /v1/tx': () => ({ ...contested, competingTxs: null, txStatus: 'SEEN_ON_NETWORK' }),
}

export const policyArc: Routes = {
  'GET /v1/policy': () => ({
    timestamp: '2026-01-02T03:04:05Z',
    policy: {
      maxscriptsizepolicy: 500_000,
      maxtxsigopscountspolicy: 4_294_967_295,
      maxtxsizepolicy: 10_000_000,
      miningFee: { satoshis: 250, bytes: 1_000 },
    },
  }),
}

// The very first transaction, which everybody can look up.
const GENESIS =
  'AQAAAAEAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAP////9NBP//AB0BBEVUaGUgVGltZXMgMDMvSmFuLzIwMDkgQ2hhbmNlbGxvciBvbiBicmluayBvZiBzZWNvbmQgYmFpbG91dCBmb3IgYmFua3P/////AQDyBSoBAAAAQ0EEZ4r9sP5VSCcZZ/GmcTC3EFzWqCjgOQmmeWLg6h9h3rZJ9rw/TO84xPNVBOUewRLeXDhN97oLjVeKTHAra/EdX6wAAAAA'

export const jungleBus: Routes = {
  'GET /v1/transaction/get/:txid': () => ({
    id: TXID,
    transaction: GENESIS,
    block_hash: '000000000019d6689c085ae165831e934ff763ae46a2a6c172b3f1b60a8ce26f',
    block_height: 1,
    block_time: 1_231_006_505,
  }),
}
