/*
 * Reads levels of the map on demand and keeps those that arrive, so going back to one needs no
 * second read.
 */
import { useEffect, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import type { OasisHost } from '../../data/reader.ts'
import type { Levels } from '../trail.ts'

const NOTHING = /nothing is there/i

/** The levels that were read in this visit, and the error if the level `at` could not be read. */
export function useLevels(at: string, { level }: Pick<OasisHost, 'level'>): { levels: Levels; error: string | null } {
  const [levels, setLevels] = useState<Levels>({})
  const [failed, setFailed] = useState<{ at: string; error: string } | null>(null)
  const isKnown = Object.hasOwn(levels, at)
  useEffect(() => {
    if (isKnown) return
    let isOn = true
    setFailed(null)
    level(at).then(
      (found) => isOn && setLevels((old) => ({ ...old, [at]: found })),
      (error: unknown) => isOn && setFailed({ at, error: messageOf(error) }),
    )
    // An answer that comes after the player has moved on is dropped, even a good one, and that
    // level is read again when it is next needed.
    return () => {
      isOn = false
    }
  }, [at, isKnown, level])
  // A failure counts only for its own path, so the first render after a move doesn't show the last
  // hall's error.
  if (isKnown || failed?.at !== at) return { levels, error: null }
  const isUntied = at.startsWith('ties/') && NOTHING.test(failed.error)
  return { levels, error: isUntied ? 'Nothing on the network is tied to it yet.' : failed.error }
}
