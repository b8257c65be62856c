// DNS over HTTPS, as far as paymail needs it: hosted.example lets friends.example run its paymail.
import type { Service } from '../service.ts'
import { FRIENDS } from './friends.ts'

const HOSTED = 'hosted.example'

const SRV = 33
const NO_SUCH_NAME = 3

export const dns: Service = {
  names: ['dns'],
  hosts: (at) => ({ dns: at('dns') }),
  routes: () => ({
    'GET /resolve': ({ query }) => {
      const name = `${query.get('name')}.`
      const about = { TC: false, RD: true, RA: true, AD: false, CD: false, Question: [{ name, type: SRV }] }
      if (name !== `_bsvalias._tcp.${HOSTED}.`) return { Status: NO_SUCH_NAME, ...about }
      return { Status: 0, ...about, Answer: [{ name, type: SRV, TTL: 300, data: `10 10 443 ${FRIENDS}.` }] }
    },
  }),
}
