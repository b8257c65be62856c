// The answers of the 1Sat ordinals index, after its published server code. The form is its own, the values are
// examples: nothing here was recorded.
import type { Routes } from '../service.ts'
import { ADDRESS, PIECE, TOKEN, TXID } from './examples.ts'
import { ANY_NAME } from './form.ts'

const insc = { file: { type: 'image/png', size: 1_234 }, json: { [ANY_NAME]: null } }
const map = { app: 'quenrix', type: 'ord', name: 'Owl', [ANY_NAME]: 'any label' }

const piece = {
  txid: TXID,
  vout: 0,
  outpoint: PIECE,
  satoshis: 1,
  height: 800_000,
  owner: ADDRESS,
  spend: '',
  data: { insc, map, list: { price: 5_000 } },
  origin: { outpoint: PIECE, data: { insc, map, list: { price: 5_000 } } },
}

/** A token is an inscription, too. Its row here has no symbol, decimals or status, and its amount is a number. */
const token = {
  ...piece,
  outpoint: TOKEN,
  txid: TOKEN.slice(0, 64),
  data: { insc, bsv20: { p: 'bsv-20', op: 'transfer', id: TOKEN, amt: 250 }, list: { price: 5_000 } },
  origin: null,
}

export const ordinals: Routes = {
  // Tokens are left out unless they are asked for; then nothing else is listed.
  'GET /api/txos/address/:address/unspent': ({ query }) => {
    if (query.get('offset') !== '0') return []
    return query.get('bsv20') === 'true' ? [token] : [piece]
  },
  'GET /api/bsv20/:address/balance': () => [
    {
      id: TOKEN,
      sym: 'LEAF',
      dec: 2,
      icon: PIECE,
      all: { confirmed: '250', pending: '50' },
    },
  ],
  // By default, the answer has 100 rows and only confirmed ones.
  'GET /api/bsv20/:address/id/:id': () => [
    {
      txid: TOKEN.slice(0, 64),
      vout: 0,
      outpoint: TOKEN,
      id: TOKEN,
      sym: 'LEAF',
      dec: 2,
      icon: PIECE,
      amt: '250',
      status: 1,
      listing: false,
      spend: '',
      owner: ADDRESS,
      price: 0,
      pricePer: 0,
      script: '',
    },
  ],
}
