// The answers of a paymail service and of DNS over HTTPS, after their specifications. The form is theirs, the values
// are examples: nothing here was recorded.
import type { Routes } from '../service.ts'
import { ANY_NAME } from './form.ts'

const question = { TC: false, RD: true, RA: true, AD: false, CD: false }

export const dns: Routes = {
  'GET /resolve': ({ query }) => {
    const name = `${query.get('name')}.`
    const Answer = [{ name, type: 33, TTL: 300, data: '10 10 443 friends.example.' }]
    return { Status: 0, ...question, Question: [{ name, type: 33 }], Answer, Comment: '' }
  },
}

export const friends: Routes = {
  'GET /.well-known/bsvalias': () => ({
    bsvalias: '1.0',
    capabilities: {
      '2a40af698840': 'https://friends.example/{alias}@{domain.tld}/destination',
      [ANY_NAME]: 'https://',
    },
  }),
  'POST /:name/destination': () => ({
    outputs: [{ script: '76a91462e907b15cbf27d5425399ebf6f0fb50ebb88f1888ac', satoshis: 700 }],
    reference: 'an-id-of-the-payment',
  }),
}
