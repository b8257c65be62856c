/*
 * Resolves a lowercased name to the target in the newest record by the author of its first record.
 */
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'
import { genuineRecords } from './records/index.ts'

/** Names like sam.vyk: whoever registered one first says where it points. */
export const nameRoutes = ({ main }: World): Routes => ({
  'GET /api/name/resolve/:name': ({ part }) => {
    const name = part('name').toLowerCase()
    const records = genuineRecords(main, 'morvik-domain').filter(({ record }) => record.name === name)
    const [first] = records
    // Later records of the name by other authors change nothing.
    const newest = records.findLast(({ author }) => author === first?.author)
    return { registered: first !== undefined, target: newest?.record.target ?? '' }
  },
})
