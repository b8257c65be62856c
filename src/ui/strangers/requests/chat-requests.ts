// Lets the chat's own site read, seal and write messages for its user. No other site may, since this opens sealed
// messages.
import type { Asking, RequestTable } from './request.ts'

/** The pages that already get the live stream. Each stream ends with its page. */
const listening = new WeakSet<Asking['gone']>()

export const chatRequests: RequestTable = {
  /**
   * { op, … } → the result. The operation "live" also sends the page all later events: { type: "varnok-live", d: event
   * }.
   */
  varnok: {
    only: 'varnok',
    answer: async (fields, { gone, tell }) => {
      const { varnokLive, varnokOp } = await import('#people/chat/gateway/varnok-op.ts')
      const live = () => {
        if (gone.aborted || listening.has(gone)) return
        listening.add(gone)
        const stop = varnokLive((event) => tell({ type: 'varnok-live', d: event }))
        gone.addEventListener('abort', stop, { once: true })
      }
      return varnokOp(String(fields.op), fields, { live })
    },
  },
}
