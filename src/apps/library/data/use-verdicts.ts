// What the index says about pieces that claim to be a deed, a name or a meme.
import { useEffect, useRef, useState } from 'react'
import { bookOf, or, type Read, record, text, words } from '#common/shape.ts'
import { askReader, jsonPost } from '#reader/answer.ts'
import type { LibraryItem } from './items.ts'
import { isAtHand } from './items.ts'

const Verdict = record({ verdict: words, why: or(text, '') })
export type PieceVerdict = Read<typeof Verdict>

const CLAIMS = new Set(['morvik-deed', 'morvik-domain', 'skorvy-library'])
/** The most pieces that the reader takes in one request. */
const AT_ONCE = 50
const NOT_REAL = new Set(['duplicate', 'orphan', 'unfiled'])

/** Whether the index says that a piece is a fake. The Library offers only fakes for burning. */
export const isProblem = (verdict: PieceVerdict | undefined): boolean =>
  verdict !== undefined && NOT_REAL.has(verdict.verdict)

async function readVerdicts(items: readonly LibraryItem[]): Promise<ReadonlyMap<string, PieceVerdict>> {
  const claims = items.map(({ key, fields }) => {
    const { p, parcel, name, op, libraryId } = fields ?? {}
    return { outpoint: key, p, parcel, name, op, libraryId }
  })
  const answer = record({ verdicts: bookOf(Verdict) })
  return (await askReader('/api/pieces/verdicts', answer, jsonPost({ items: claims }))).verdicts
}

export function useVerdicts(items: readonly LibraryItem[]) {
  const [verdicts, setVerdicts] = useState<ReadonlyMap<string, PieceVerdict>>(new Map())
  const asked = useRef(new Set<string>())
  const read = async (claims: readonly LibraryItem[]) => {
    const all = new Map<string, PieceVerdict>()
    for (let from = 0; from < claims.length; from += AT_ONCE) {
      const said = await readVerdicts(claims.slice(from, from + AT_ONCE))
      for (const [key, verdict] of said) all.set(key, verdict)
      setVerdicts((before) => new Map([...before, ...said]))
    }
    return all
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is new in the list is asked about.
  useEffect(() => {
    const fresh = items.filter(
      (item) => isAtHand(item) && CLAIMS.has(item.fields?.p ?? '') && !asked.current.has(item.key),
    )
    if (fresh.length === 0) return
    for (const { key } of fresh) asked.current.add(key)
    // Without an answer, nothing is known about these pieces, so none of them is offered for burning.
    read(fresh).catch(() => {})
  }, [items])
  const forget = () => {
    asked.current.clear()
    setVerdicts(new Map())
  }
  /**
   * Asks the index again about these pieces, and returns those that it still calls fake. The first answer may have
   * come before the index knew a new piece.
   */
  const stillNotReal = async (pieces: readonly LibraryItem[]): Promise<readonly LibraryItem[]> => {
    const said = await read(pieces)
    return pieces.filter(({ key }) => isProblem(said.get(key)))
  }
  return { verdicts, forget, stillNotReal }
}
