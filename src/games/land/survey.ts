// The reader's survey of the chain, one district for each block. The map, the ski run and the maze read it here.
import { later } from '#common/clock.ts'
import { request } from '#common/request.ts'
import { bodyOf, readAnswer } from '#reader/answer.ts'
import { type CompactPage, readCompactPage, SILENT_MS } from './compact-page.ts'
import type { PageToRead } from './compact-page.worker.ts'
import CompactPageWorker from './compact-page.worker.ts?worker&inline'
import { type District, DistrictPage } from './district.ts'

export const PAGE = 1_000
export const COMPACT_PAGE = 20_000
/** How many full pages to keep for the next screen that asks for them. */
const KEPT = 8
const IDLE_MS = 3_000

interface SurveyPage {
  readonly districts: District[]
  /** The reader has surveyed every district below this height. */
  readonly surveyedUpTo?: number
}

const kept = new Map<string, SurveyPage>()
const stats = { cached: 0, fetched: 0 }

/** How many districts came from the pages kept here, and how many over the network. */
export const surveyStats = (): { cached: number; fetched: number } => ({ ...stats })

/** Returns up to 1,000 full records from `first` on, in order of height. Throws if they can't be read. */
export async function surveyPage(reader: string, first: number): Promise<SurveyPage> {
  const url = `${reader}/api/velmora/survey?from=${first}&count=${PAGE}`
  const known = kept.get(url)
  if (known) {
    stats.cached += known.districts.length
    return known
  }
  const page = bodyOf(await readAnswer(await request(url, {}, SILENT_MS)), DistrictPage)
  page.districts.sort((a, b) => a.height - b.height)
  stats.fetched += page.districts.length
  // Keep only full pages. The last page of the survey is not full, and still grows.
  if (page.districts.length === PAGE) {
    kept.set(url, page)
    for (const oldest of [...kept.keys()].slice(0, -KEPT)) kept.delete(oldest)
  }
  return page
}

/** Returns up to 20,000 short records from `first` on, for `DistrictStore.add`. Returns null if they can't be read. */
export async function compactSurveyPage(reader: string, first: number): Promise<CompactPage | null> {
  const url = `${reader}/api/velmora/survey?from=${first}&count=${COMPACT_PAGE}&lite=1`
  const page = await (typeof Worker === 'undefined' ? readCompactPage(url) : besideThePage(url))
  stats.fetched += page?.heights.length ?? 0
  return page
}

let worker: Worker | null = null
const waiting = new Map<number, (page: CompactPage | null) => void>()
let asked = 0
let stopWaiting = () => {}

/** Reads a page in a worker, since loading megabytes of JSON would keep the app from drawing. */
function besideThePage(url: string): Promise<CompactPage | null> {
  worker ??= openWorker()
  const toRead: PageToRead = { id: asked++, url }
  const reading = new Promise<CompactPage | null>((done) => waiting.set(toRead.id, done))
  worker.postMessage(toRead)
  return reading
}

function openWorker(): Worker {
  const opened = new CompactPageWorker()
  const answer = (id: number, page: CompactPage | null) => {
    waiting.get(id)?.(page)
    waiting.delete(id)
    stopWaiting()
    // End the worker once nobody has asked for a page for a while, to free its memory.
    stopWaiting = later(IDLE_MS, () => {
      if (waiting.size > 0) return
      opened.terminate()
      worker = null
    })
  }
  opened.onmessage = ({ data }: MessageEvent<{ id: number; page: CompactPage | null }>) => answer(data.id, data.page)
  opened.onerror = () => {
    for (const id of [...waiting.keys()]) answer(id, null)
    stopWaiting()
    opened.terminate()
    worker = null
  }
  return opened
}
