// The featured apps: a few that are shown on a phone's home screen, in the launcher and in new browser tabs. The
// founders can pick them. The device keeps the last list, and shows it while the next one is being read.
import { useEffect, useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { announce, listen } from '#common/events.ts'
import { pick } from '#common/json.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { jsonPost, type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { DEFAULT_FEATURED_APPS } from './districts.ts'

export interface FeaturedApp {
  /** The id of one of our apps, or "app:" and the txid of an app that somebody listed. */
  id: string
  /** Shown under the app's name. If this is "", the app's usual description stands there. */
  note: string
}

interface FeaturedApps {
  apps: readonly FeaturedApp[]
  /** Whether the founders picked these apps. */
  picked: boolean
}

const PICKED_KEY = 'quenrix.featured.apps.v1'
const DEFAULT_KEY = `${PICKED_KEY}.default`

/**
 * Reads a list that came from the network or was stored. Leaves out entries without an id. A missing note becomes "".
 */
const featuredIn = (list: unknown): FeaturedApp[] =>
  (Array.isArray(list) ? list : []).flatMap((entry: unknown) => {
    const id = pick(entry, 'id')
    if (typeof id !== 'string') return []
    const note = pick(entry, 'note')
    return [{ ...(entry as object), id, note: typeof note === 'string' ? note : '' }]
  })

/** The founders' list, as this device has stored it. Empty or null if there is none. */
function cachedFeaturedApps(): FeaturedApp[] | null {
  const kept = readStoredJson(PICKED_KEY)
  return Array.isArray(kept) ? featuredIn(kept) : null
}

/** The apps that are featured while the founders have picked none. */
function defaultFeaturedApps(): FeaturedApp[] {
  const kept = featuredIn(readStoredJson(DEFAULT_KEY))
  return kept.length > 0 ? kept : DEFAULT_FEATURED_APPS.map((id) => ({ id, note: '' }))
}

function keptFeaturedApps(): FeaturedApps {
  const picked = cachedFeaturedApps()
  return picked?.length ? { apps: picked, picked: true } : { apps: defaultFeaturedApps(), picked: false }
}

let reading: Promise<FeaturedApps> | null = null

/** Reads the featured apps. Places that ask at the same moment share one request. */
function readFeaturedApps(): Promise<FeaturedApps> {
  if (reading) return reading
  const mine: Promise<FeaturedApps> = fetchFeaturedApps(() => reading === mine).finally(() => {
    if (reading === mine) reading = null
  })
  reading = mine
  return mine
}

/** Stores the answer only if `isCurrent` returns true when the answer arrives. */
async function fetchFeaturedApps(isCurrent: () => boolean): Promise<FeaturedApps> {
  const answer = await readerAnswer('/api/featured-apps', { cache: 'no-cache', first: true })
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  const list = featuredIn(answer.body.apps)
  const picked = list.length > 0 && !answer.body.default
  if (isCurrent()) {
    writeStoredJson(PICKED_KEY, picked ? list : [])
    writeStoredJson(DEFAULT_KEY, picked ? [] : list)
  }
  return list.length > 0 ? { apps: list, picked } : { apps: defaultFeaturedApps(), picked: false }
}

/**
 * The featured apps: at first those stored on this device or, if there are none, the built-in ones; then those that the
 * network names.
 */
export function useFeaturedApps(): FeaturedApps {
  const [featured, setFeatured] = useState(keptFeaturedApps)
  useEffect(() => {
    let reading = 0
    const read = () => {
      const mine = ++reading
      // If the network does not answer, the list stays as it is.
      readFeaturedApps().then((now) => mine === reading && setFeatured(now), ignore)
    }
    read()
    const stop = listen('quenrix:featured-apps', read)
    return () => {
      reading = -1
      stop()
    }
  }, [])
  return featured
}

const ignore = () => {}

/** Features these apps for all users, in this order; an empty list brings back the network's own choice. */
export async function setFeaturedApps(
  apps: readonly FeaturedApp[],
): Promise<{ apps: FeaturedApp[]; isDefault: boolean }> {
  const order = { apps, p: 'morvik-admin', path: '/admin/featured-apps', t: unixNow() }
  const signed = await window.quenrix.wallet.signRecord(order)
  const answer: ReaderAnswer = await readerAnswer('/api/admin/featured-apps', { ...jsonPost(signed), first: true })
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  const featured = featuredIn(answer.body.apps)
  const isDefault = Boolean(answer.body.default) || featured.length === 0
  writeStoredJson(PICKED_KEY, isDefault ? [] : featured)
  // A request that is under way may still bring the old list, so don't let the next reading join it.
  reading = null
  announce('quenrix:featured-apps')
  return { apps: featured, isDefault }
}

/**
 * Whether the identity that signs may pick the featured apps; false if the reader does not say. The reader checks this
 * again with every pick.
 */
export async function checkFeaturer(): Promise<boolean> {
  try {
    const { address } = await window.quenrix.wallet.identityAddress()
    const answer = await readerAnswer(`/api/mod/am-i/${encodeURIComponent(address)}`, { first: true })
    return answer.ok && Boolean(answer.body.featurer)
  } catch {
    return false
  }
}
