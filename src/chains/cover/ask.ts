import { toHex } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import type { CoverAsk } from '#common/types/cover.ts'
import type { Ask } from './cover.ts'

const COVER_ACK_MS = 1_500

/**
 * Asks the page to let the user pay for missing BSV with another coin. If the page does not confirm within a moment
 * that it has the request, for instance because the wallet is locked, that counts as a no. Once it has confirmed, the
 * user can take their time.
 */
export const askCover =
  (page: Window): Ask =>
  ({ need, what }) =>
    new Promise((resolve) => {
      const id = `cover-${toHex(randomBytes(12))}`
      const end = (covered: boolean) => {
        page.removeEventListener('message', hear)
        stopWaiting()
        resolve(covered)
      }
      const hear = ({ source, data }: MessageEvent<unknown>) => {
        if (source !== page || pick(data, 'quenrixCover') !== id) return
        const covered = pick(data, 'covered')
        if (typeof covered === 'boolean') end(covered)
        else if (pick(data, 'ack') === true) stopWaiting()
      }
      const stopWaiting = later(COVER_ACK_MS, () => end(false))
      page.addEventListener('message', hear)
      const ask: CoverAsk = { quenrixCoverAsk: id, needSats: need, what }
      page.postMessage(ask, '*')
    })
