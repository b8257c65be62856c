import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { every } from '#common/clock.ts'
import type { ClanLine } from './clan.ts'
import { readClanTalk, sayToClan } from './clans.ts'

const POLL_MS = 8_000
const LINES_KEPT = 100

/**
 * What is said in a clan, read again every few seconds while it is shown. If that fails, the next reading catches up.
 */
export function useClanTalk(clan: string) {
  const [lines, setLines] = useState<readonly ClanLine[]>([])
  const last = useRef(0)

  // Two answers can hold the same line, so add only lines that are new.
  const hear = (heard: readonly ClanLine[]) => {
    const unheard = heard.filter(({ id }) => id > last.current)
    if (unheard.length === 0) return
    last.current = Math.max(...unheard.map(({ id }) => id))
    setLines((before) => [...before, ...unheard].slice(-LINES_KEPT))
  }
  const read = useEffectEvent(async (isOver: () => boolean) => {
    if (document.hidden) return
    const heard = await readClanTalk(clan, last.current).catch(() => [])
    if (!isOver()) hear(heard)
  })
  useEffect(() => {
    let isOver = false
    const poll = () => void read(() => isOver)
    poll()
    const stop = every(POLL_MS, poll)
    return () => {
      isOver = true
      stop()
    }
  }, [])

  return { lines, say: async (text: string) => hear(await sayToClan(clan, text, last.current)) }
}
