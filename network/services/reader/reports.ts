// What apps report of their own failures; tests read here what left the phone.
import { now } from '#common/clock.ts'
import { type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'

export const reportRoutes = ({ reader }: World): Routes => ({
  'POST /api/errors': async (call) => {
    reader.reports.push({ ...(await recordIn(call)), at: now() })
    return {}
  },
})
