// The functions of the wallet that web accounts need.

import { unixNow } from '#common/clock.ts'
import type { WebAccountPorts } from '#common/types/web-account.ts'
import { jsonPost } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'

/** The functions that are enough for logging in to one of our sites. */
export const siblingLaunchPorts = (): WebAccountPorts => ({
  now: unixNow,
  sign: (record) => window.quenrix.wallet.signRecord(record),
  post: (path, body) => readerFetch(path, jsonPost(body)),
  get: (path) => readerFetch(path),
  open: (box) => window.quenrix.wallet.varnokSelfOpen(box),
})

export const walletWebAccountPorts = (): WebAccountPorts => ({
  ...siblingLaunchPorts(),
  seal: (text) => window.quenrix.wallet.varnokSelf(text),
})
