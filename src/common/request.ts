import { hosts } from './hosts.ts'

export type Request = (url: string, init?: RequestInit) => Promise<Response>

const overTheNetwork: Request = (url, init) => fetch(url, init)
let send: Request = overTheNetwork

/** Tests answer requests themselves; the returned function puts the network back. */
export function useRequest(answer: Request): () => void {
  send = answer
  return () => {
    send = overTheNetwork
  }
}

/**
 * Every web request of the app. Hosts that users name (mail and paymail domains) cannot stand in `hosts`, so the local
 * network lists where it plays them in `hosts.played`.
 */
export const request: Request = (url, init) => {
  const { host } = new URL(url, 'http://localhost')
  const stage = hosts.played[host]
  return send(stage ? url.replace(/^https?:\/\/[^/]+/i, stage) : url, init)
}
