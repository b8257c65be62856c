// What the index says of pieces that claim to be a deed, a name or a meme.
import { useEffect, useRef, useState } from 'react'
import { bookOf, or, type Read, record, text, words } from '#common/shape.ts'
import type { LibraryItem } from '#pieces/library/items.ts'
import { isAtHand } from '#pieces/library/items.ts'
import { askReader, jsonPost } from '#reader/answer.ts'

const Verdict = record({ verdict: words, why: or(text, '') })
export type PieceVerdict = Read<typeof Verdict>

const CLAIMS = new Set(['morvik-deed', 'morvik-domain', 'skorvy-library'])
const NOT_REAL = new Set(['duplicate', 'orphan', 'unfiled'])

/** Whether a piece is not what it claims to be: only such are offered for burning. */
export const isProblem = (verdict: PieceVerdict | undefined): boolean =>
  verdict !== undefined && NOT_REAL.has(verdict.verdict)

export function useVerdicts(items: readonly LibraryItem[]) {
  const [verdicts, setVerdicts] = useState<ReadonlyMap<string, PieceVerdict>>(new Map())
  const asked = useRef(new Set<string>())
  useEffect(() => {
    const fresh = items.filter(
      (item) => isAtHand(item) && CLAIMS.has(item.fields?.p ?? '') && !asked.current.has(item.key),
    )
    if (fresh.length === 0) return
    for (const { key } of fresh) asked.current.add(key)
    const claims = fresh.map(({ key, fields }) => {
      const { p, parcel, name, op, libraryId } = fields ?? {}
      return { outpoint: key, p, parcel, name, op, libraryId }
    })
    askReader('/api/pieces/verdicts', record({ verdicts: bookOf(Verdict) }), jsonPost({ items: claims })).then(
      (answer) => setVerdicts((before) => new Map([...before, ...answer.verdicts])),
      // Nothing is known of them then, and none is offered for burning.
      () => {},
    )
  }, [items])
  const forget = () => {
    asked.current.clear()
    setVerdicts(new Map())
  }
  return { verdicts, forget }
}
