import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { listCacheGet, listCachePut, listCacheTerm } from '#common/storage/list-cache.ts'
import type { ActivityPage } from '#common/types/activity.ts'
import { useWhenBack } from '#ui/page/use-when-back.ts'
import { type History, linesOf, withFirstPage, withOlderPage, withOlderPages } from './pages.ts'

/**
 * The smallest number of lines to read. The home screen needs fewer, but reads as many as the history screen, so that
 * each can first show the list that the other has read.
 */
const LEAST_PAGE = 40

const keyOf = (sourceIds: string[] | null, limit: number): string => `activity2|${JSON.stringify(sourceIds)}|${limit}`

/** If a new reading takes longer than this, the user is told that the newest payments may be missing. */
const SOON_MS = 1_000

/**
 * How many pages one press of "Show older" may read. Reading stops as soon as the list has a new line.
 */
const MOST_PAGES_A_PRESS = 4

interface Known {
  key: string
  history: History | null
  error: string | null
  note: string | null
}

/**
 * Returns the history of the wallets in `sourceIds` (null for all), newest first. Shows the list from last time until
 * the history has been read again.
 */
export function useHistory(sourceIds: string[] | null, lines: number, refreshKey: string) {
  const limit = Math.max(lines, LEAST_PAGE)
  const key = keyOf(sourceIds, limit)
  const remembered = (): Known => {
    const last = listCacheGet<History>(key)
    // Don't show an empty list from last time: it says "Nothing yet" to somebody whose first money has just arrived.
    return { key, history: last && (last.more || last.entries.length > 0) ? last : null, error: null, note: null }
  }
  const [known, setKnown] = useState(remembered)
  const [round, setRound] = useState(0)
  const [loadingOlder, setLoadingOlder] = useState(false)
  /** Whether to tell the user that the newest payments may be missing, since they are still being read. */
  const [isBehind, setIsBehind] = useState(false)
  const current = known.key === key ? known : remembered()
  const shownKey = useRef(key)
  useEffect(() => {
    shownKey.current = key
  }, [key])

  /** Changes the state of the current list. If the state still belongs to other wallets, it is replaced. */
  const change = (news: (now: Known) => Partial<Known>) =>
    setKnown((now) => {
      const own = now.key === key ? now : remembered()
      return { ...own, ...news(own) }
    })

  const readFirst = useEffectEvent(async (isWanted: () => boolean, onRead: () => void) => {
    const apply = (page: ActivityPage) =>
      change(({ history }) => {
        const read = withFirstPage(history, page)
        if (read.pages === 1) listCachePut(key, read)
        return { history: read, note: page.note ?? null, error: null }
      })
    const term = listCacheTerm()
    const before = listCacheGet<History>(key)
    try {
      const page = await window.quenrix.wallet.activityPage(sourceIds, { limit })
      if (!isWanted()) {
        // Nobody waits for this page any more: the list was closed, or is being read again. Keep the page for the next
        // time that the list is opened.
        if (term === listCacheTerm() && before === listCacheGet(key)) listCachePut(key, withFirstPage(null, page))
        return
      }
      apply(page)
      if (!page.sweeping) return
    } catch (failure) {
      if (isWanted()) change(() => ({ error: messageOf(failure) }))
      return
    } finally {
      onRead()
    }
    // Ask for the complete first page now. If that fails, the first answer stays on the screen.
    const settled = await window.quenrix.wallet.activityPage(sourceIds, { limit, settle: true }).catch(() => null)
    if (settled && isWanted()) apply(settled)
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these asks for a new reading.
  useEffect(() => {
    let wanted = true
    const stopWaiting = later(SOON_MS, () => setIsBehind(true))
    const isRead = () => {
      stopWaiting()
      if (wanted) setIsBehind(false)
    }
    void readFirst(() => wanted, isRead)
    return () => {
      wanted = false
      stopWaiting()
    }
  }, [key, refreshKey, round])

  // After a failure, read again once the network is back, and every now and then.
  useWhenBack(current.error !== null, () => setRound((last) => last + 1))

  const loadOlder = async () => {
    const start = current.history
    if (loadingOlder || !start?.cursor) return
    setLoadingOlder(true)
    change(() => ({ note: null }))
    const pages: ActivityPage[] = []
    let error: string | null = null
    try {
      const shown = linesOf(start).length
      for (let history = start; pages.length < MOST_PAGES_A_PRESS && history.more && history.cursor; ) {
        const page = await window.quenrix.wallet.activityPage(sourceIds, { limit, before: history.cursor })
        pages.push(page)
        history = withOlderPage(history, page)
        if (page.note || linesOf(history).length > shown) break
      }
    } catch (failure) {
      error = messageOf(failure) || 'Older ones could not be read just now.'
    } finally {
      setLoadingOlder(false)
    }
    // The list may show other wallets by now. These older pages don't belong there.
    if (shownKey.current !== key) return
    change(({ history }) => ({
      history: withOlderPages(start, pages, history ?? start),
      note: error ?? pages.at(-1)?.note ?? null,
    }))
  }

  return {
    ...current,
    isBehind,
    loadingOlder,
    loadOlder,
    tryAgain: () => {
      change(({ history }) => ({ error: null, history }))
      setRound((last) => last + 1)
    },
  }
}

const fetching = new Map<string, Promise<void>>()

/** Reads the first page of a history before the user opens it. */
export function prefetchActivity(sourceIds: string[] | null, lines: number): Promise<void> {
  const limit = Math.max(lines, LEAST_PAGE)
  const key = keyOf(sourceIds, limit)
  if (listCacheGet(key)) return Promise.resolve()
  const term = listCacheTerm()
  const read = async () => {
    const page = await window.quenrix.wallet.activityPage(sourceIds, { limit }).catch(() => null)
    fetching.delete(key)
    if (page && term === listCacheTerm() && !listCacheGet(key)) listCachePut(key, withFirstPage(null, page))
  }
  const running = fetching.get(key) ?? read()
  fetching.set(key, running)
  return running
}
