// Reads everything that the map shows.
import { every, later } from '#common/clock.ts'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { newListeners } from '#common/listeners.ts'
import { request } from '#common/request.ts'
import { allOf, as, count, listOf, MISFIT, number, record, text } from '#common/shape.ts'
import { ringSpan } from '#games/land/cells.ts'
import { type District, DistrictPage, WholeDistrict } from '#games/land/district.ts'
import { COMPACT_PAGE, compactSurveyPage, PAGE, surveyPage } from '#games/land/survey.ts'
import { fetchNations } from '#games/nations/nations.ts'
import { SkiBoard } from '#games/trail/ski-board.ts'
import { bodyOf, readAnswer, readerAnswer } from '#reader/answer.ts'
import { RecentSales } from '../market/recent-sales.ts'
import { askLand } from './ask.ts'
import { type Facts, type Listing, newFacts, realmsOf } from './facts.ts'
import { type FoundedPage, type FoundedRow, foundedFrom } from './founded.ts'
import { furthestOf, groupBy, MazeBoard, mergeRunners, Skulls } from './people.ts'
import { type Layer, type Look, storedLayers, storedLook, storeLayers, storeLook } from './settings.ts'

const PAGES_MAX = 60
const COMPACT_GOAL = 20_000
const FULL_GOAL = 1_000
const FOUNDED_PAGE = 5_000
/** The largest number of districts to read for one view of the map. */
const IN_VIEW_MAX = 6_000
const MAZE_MS = 20_000
const SKI_MS = 30_000
const SALES_MS = 60_000
/** How long to wait before trying again after a failure. */
const AGAIN_MS = 15_000
/** How long the map must stand still before unknown districts in view are read. */
const REST_MS = 250

const Founded = record({
  districts: listOf(
    as(allOf(number), ([height, founded, mine = 0]): FoundedRow | typeof MISFIT =>
      height === undefined || founded === undefined ? MISFIT : [height, founded, mine],
    ),
  ),
})
const Sales = record({
  deeds: listOf(
    record({ parcel: text, height: count, idx: count, price: count, seller: text, outpoint: text, since: count }),
  ),
})
const ChainInfo = record({ blocks: count })

export class LandData {
  #facts: Facts = newFacts(storedLayers(), storedLook())
  readonly #listeners = newListeners()
  readonly #closed = new AbortController()
  /** The numbers of the latest requests. An answer is dropped if a newer request of the same kind has been made. */
  #foundedRun = 0
  #ringsRun = 0
  #stopWaiting = () => {}
  #stopAgain = () => {}
  /** The first district whose survey has not been read yet. */
  #unread = 0
  #hasLongPages = false
  /** The message about the failed survey. It is shown only once. */
  #surveyError: string | null = null
  readonly #feeds = new Map<'skarn' | 'ski', () => void>()
  #address: string | null = null
  readonly #recent = new RecentSales()
  #playersShown = false

  get facts(): Facts {
    return this.#facts
  }
  readonly now = (): Facts => this.#facts

  readonly subscribe = this.#listeners.subscribe

  /** Starts reading; call the returned function to stop. */
  open(): () => void {
    const stops = [
      listen('vivevizu:nations', () => void this.#readNations(true)),
      every(SALES_MS, () => void this.readSales()),
    ]
    this.#readLand()
    this.#followFeeds()
    return () => {
      this.#closed.abort()
      this.#stopWaiting()
      this.#stopAgain()
      for (const stop of [...stops, ...this.#feeds.values()]) stop()
      this.#feeds.clear()
    }
  }

  say(message: string | null): void {
    this.#change({ message })
  }

  toggle(layer: Layer): void {
    const layers = { ...this.#facts.layers, [layer]: !this.#facts.layers[layer] }
    storeLayers(layers)
    this.#change({ layers })
    this.#followFeeds()
  }

  setLook(look: Look): void {
    storeLook(look)
    this.#change({ look })
  }

  /**
   * Call this when the list of players opens or closes. The list needs the skiers even if the map doesn't show them.
   */
  showPlayers(shown: boolean): void {
    this.#playersShown = shown
    this.#followFeeds()
  }

  /** Sets whose plots count as the user's own. */
  setAddress(address: string | null): void {
    if (address === this.#address) return
    this.#address = address
    void this.readFounded()
  }

  #change(change: Partial<Facts>): void {
    if (this.#closed.signal.aborted) return
    this.#facts = { ...this.#facts, ...change }
    this.#listeners.tell()
  }

  /** Adds districts that were read in full detail. */
  put(districts: readonly District[]): void {
    this.#facts.store.put(districts)
    this.#change({ batches: this.#facts.store.batches.length })
  }

  /** Opens a district's card, after reading its full details if necessary. Shows a message if that fails. */
  async openDistrict(height: number): Promise<void> {
    const known = this.#facts.store.get(height)
    if (known && !known.lite) {
      this.#change({ open: known, opening: null, message: null })
      return
    }
    this.#change({ opening: height, message: null })
    try {
      const district = await readDistrict(height)
      this.put([district])
      // The user may have pressed another district since then.
      if (this.#facts.opening === height) this.#change({ open: district, opening: null })
    } catch (error) {
      if (this.#facts.opening === height) this.#change({ opening: null, message: messageOf(error) })
    }
  }

  closeDistrict(): void {
    this.#change({ open: null, opening: null })
  }

  /**
   * Reads the survey, the newest block, the nations and the plots for sale. Tries again later if the survey is
   * incomplete.
   */
  #readLand(): void {
    void this.#readSurvey()
    void this.#readTip()
    void this.#readNations(false)
    void this.readSales()
  }

  async #readSurvey(): Promise<void> {
    this.#change({ reading: true })
    const isWhole = (await this.#readCompact()) || (!this.#hasLongPages && (await this.#readFull()))
    this.#change({ reading: false })
    if (this.#closed.signal.aborted) return
    if (!isWhole) this.#stopAgain = later(AGAIN_MS, () => this.#readLand())
    else if (this.#surveyError && this.#surveyError === this.#facts.message) this.say(null)
  }

  /** Reads the survey with few details for each district. Returns false if it could not be read to the end. */
  async #readCompact(): Promise<boolean> {
    let goal = Math.max(COMPACT_GOAL, this.#facts.surveyed)
    for (let page = 0; page < PAGES_MAX && this.#unread < goal; page++) {
      const answer = await compactSurveyPage(hosts.reader, this.#unread)
      if (this.#closed.signal.aborted) return true
      if (!answer) return false
      this.#hasLongPages = true
      goal = Math.max(this.#unread + 1, answer.surveyedUpTo)
      this.#unread += COMPACT_PAGE
      this.#facts.store.add(answer)
      this.#surveyedTo(goal)
    }
    return true
  }

  /**
   * Reads the survey in full detail, for readers that don't offer the shorter form. Stops after 60 pages. Returns false
   * if a page could not be read.
   */
  async #readFull(): Promise<boolean> {
    let goal = Math.max(FULL_GOAL, this.#facts.surveyed)
    for (let page = 0; page < PAGES_MAX && this.#unread < goal; page++) {
      try {
        const { districts, surveyedUpTo = 0 } = await surveyPage(hosts.reader, this.#unread)
        if (this.#closed.signal.aborted) return true
        goal = Math.max(goal, surveyedUpTo)
        this.#unread += PAGE
        this.#facts.store.put(districts)
        this.#surveyedTo(goal)
      } catch (error) {
        if (this.#surveyError === null) this.say(plainErrorText(messageOf(error)))
        this.#surveyError ??= this.#facts.message
        return false
      }
    }
    return true
  }

  #surveyedTo(surveyed: number): void {
    const isNews = surveyed !== this.#facts.surveyed
    this.#change({ surveyed, batches: this.#facts.store.batches.length })
    if (isNews) void this.readFounded()
  }

  /**
   * Reads the unknown districts in these rings around district 0, once the map stands still. Looks at 6,000 districts
   * at most, from the innermost ring outwards.
   */
  readRings(first: number, last: number): void {
    const run = ++this.#ringsRun
    this.#stopWaiting()
    this.#stopWaiting = later(REST_MS, () => void this.#readRings(first, last, run))
  }

  async #readRings(first: number, last: number, run: number): Promise<void> {
    const { store } = this.#facts
    const span = ringSpan(first, last)
    const end = Math.min(span.end, span.from + IN_VIEW_MAX)
    for (let from = span.from; from < end; from += PAGE) {
      const to = Math.min(from + PAGE, end)
      if (isKnown(store, from, to)) continue
      const page = await askLand(`/api/velmora/map?from=${from}&count=${to - from}`, DistrictPage).catch(() => null)
      if (run !== this.#ringsRun || this.#closed.signal.aborted) return
      if (page) this.put(page.districts)
    }
  }

  /** Reads how many plots are founded in each district. Call this after a deed has changed. */
  async readFounded(): Promise<void> {
    const { surveyed } = this.#facts
    if (surveyed === 0) return
    const run = ++this.#foundedRun
    const whose = this.#address ? `&addr=${this.#address}` : ''
    const pages: FoundedPage[] = []
    for (let from = 0; from < surveyed + FULL_GOAL; from += FOUNDED_PAGE) {
      const path = `/api/velmora/founded-map?from=${from}&count=${FOUNDED_PAGE}${whose}`
      const answer = await askLand(path, Founded).catch(() => null)
      if (run !== this.#foundedRun || this.#closed.signal.aborted) return
      pages.push({ from, count: FOUNDED_PAGE, rows: answer?.districts ?? null })
    }
    this.#change({ founded: foundedFrom(pages, this.#facts.founded) })
  }

  async #readTip(): Promise<void> {
    const info = await request(`${hosts.explorer}/v1/bsv/main/chain/info`)
      .then(readAnswer)
      .then((answer) => bodyOf(answer, ChainInfo))
      .catch(() => null)
    if (info) this.#change({ tip: info.blocks })
  }

  async #readNations(force: boolean): Promise<void> {
    const nations = await fetchNations(force).catch(() => null)
    if (nations) this.#change({ realms: realmsOf(nations) })
  }

  /** Reads the plots for sale. */
  async readSales(): Promise<void> {
    const answer = await askLand('/api/velmora/forsale', Sales).catch(() => null)
    if (!answer) return
    this.#recent.settle(answer.deeds)
    this.#setListings(answer.deeds.filter(({ price }) => price > 0))
  }

  /** Shows plots that the user has just put up for sale. */
  noteListed(listings: readonly Listing[]): void {
    for (const listing of listings) this.#recent.listed(listing)
    this.#setListings(this.#facts.listings)
  }

  /** Hides plots that were just bought or taken off the market. */
  noteOver(listings: readonly Listing[]): void {
    for (const listing of listings) this.#recent.over(listing)
    this.#setListings(this.#facts.listings)
  }

  #setListings(listings: readonly Listing[]): void {
    const cheapest = this.#recent.applyTo(listings).sort((a, b) => a.price - b.price)
    this.#change({ listings: cheapest, sales: groupBy(cheapest, ({ height }) => height) })
  }

  /** Starts or stops the regular updates of players and skiers, depending on what the user sees. */
  #followFeeds(): void {
    const { layers } = this.#facts
    this.#feed('skarn', layers.skarn, MAZE_MS, () => this.#readMaze())
    this.#feed('ski', layers.ski || this.#playersShown, SKI_MS, () => this.#readSkiers())
  }

  #feed(name: 'skarn' | 'ski', wanted: boolean, ms: number, read: () => Promise<void>): void {
    const stop = this.#feeds.get(name)
    if (wanted === (stop !== undefined)) return
    stop?.()
    this.#feeds.delete(name)
    if (!wanted) return
    void read()
    this.#feeds.set(
      name,
      every(ms, () => void read()),
    )
  }

  async #readMaze(): Promise<void> {
    const board = await askLand('/api/maze/board', MazeBoard).catch(() => null)
    if (board) {
      const runners = mergeRunners(board.current, board.online)
      const runnersAt = groupBy(runners, ({ district }) => district)
      this.#change({ runners, runnersAt, furthest: furthestOf(runners) })
    }
    const answer = await askLand('/api/maze/skulls', Skulls).catch(() => null)
    if (answer) this.#change({ skulls: answer.skulls, skullsAt: groupBy(answer.skulls, ({ district }) => district) })
  }

  async #readSkiers(): Promise<void> {
    const board = await askLand('/api/ski/board', SkiBoard).catch(() => null)
    if (board)
      this.#change({ skiers: board.best, skiersAt: groupBy(board.best, ({ best }) => best), onSlope: board.online })
  }
}

function isKnown(store: Facts['store'], from: number, to: number): boolean {
  for (let height = from; height < to; height++) if (!store.has(height)) return false
  return true
}

/** Reads the full details of a district. The message of an error can be shown to the user. */
async function readDistrict(height: number): Promise<District> {
  const unread = `District ${height} could not be read from the chain just now.`
  const answer = await readerAnswer(`/api/velmora/district/${height}`, { first: true }).catch(() => null)
  const error = answer?.body.error
  if (typeof error === 'string' && error)
    throw new Error(`District ${height}: ${error.replace(/\.$/, '')}. The reader has not read that block yet.`)
  const district = answer?.ok ? WholeDistrict(answer.body) : MISFIT
  if (district === MISFIT) throw new Error(unread)
  return district
}
