// The chat's own site reads, seals and writes for its user. Nobody else may: it opens letters.
import type { Asking, RequestTable } from './request.ts'

/** Sites that hear the live stream; it ends with them. */
const listening = new WeakSet<Asking['gone']>()

export const chatRequests: RequestTable = {
  /** { op, … } → what the operation gives; "live" goes on telling: { type: "varnok-live", d: event }. */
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
