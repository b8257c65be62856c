// Sealed address books, one for each name. The server cannot open them.
import { newId } from '#common/random.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'

/**
 * Each write gives the book a new `ver`, which the next write must send back as `prev`.
 */
interface Book {
  sealed: string
  ver: string
}

export function bookRoutes(): Routes {
  const books = new Map<string, Book>()
  return {
    'GET /api/book/:name': ({ part }) => books.get(part('name')),
    'PUT /api/book/:name': async (call) => {
      const { sealed, prev } = await recordIn(call)
      if (typeof sealed !== 'string' || !/^[0-9a-f]{64}$/.test(call.part('name')))
        throw new Refused(400, { error: 'That is no sealed book.' })
      const stored = books.get(call.part('name'))
      // Somebody else wrote since the caller last read. They get the stored book back to merge
      // with theirs. A first write needs no `prev`.
      if (stored && stored.ver !== prev) throw new Refused(409, { conflict: stored })
      const ver = newId()
      books.set(call.part('name'), { sealed, ver })
      return { ver }
    },
    'DELETE /api/book/:name': ({ part }) => ({ dropped: books.delete(part('name')) }),
  }
}
