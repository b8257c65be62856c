// Moves from level to level: down into a cluster, up along the trail, or with a jump.

import { clamp } from '#common/numbers.ts'
import { easeBoth, easeIn, easeOut, lerp } from '../numbers.ts'
import { pathOfHash, pushPath, replacePath } from './address.ts'
import type { Level, Star } from './level.ts'
import { LoadError, load } from './load.ts'
import { page } from './page.ts'
import { paintClouds } from './sky/clouds.ts'
import { fitDistance, glideTo, hasLessMotion, lookFrom, placeOf, stopGlide, view, wholeOf, zoom } from './view.ts'
import { fillHeader } from './words/header.ts'
import { fail, hideFailure, hideStatus, showHint, showStatus } from './words/notices.ts'
import { closePanel, light } from './words/panel.ts'
import { fillWays } from './words/ways.ts'

const FLY = 0.9
const OUT = 0.5
const GROW = 1.05
const PULL = 1.15
const seconds = (time: number) => (hasLessMotion ? 0.01 : time)

interface Travel {
  readonly how: 'down' | 'up' | 'jump'
  readonly path: string
  readonly label: string
  readonly hue: number
  readonly from: Level
  /** How far the old level had grown and faded in when it was left. */
  readonly grow: number
  readonly alpha: number
  /** Whether to add the path to the browser's history. */
  readonly push: boolean
  t: number
  ready: Level | null
  error: unknown
}

interface Aim {
  /** The cluster to dive into. */
  readonly into?: Star
  readonly push?: boolean
}

let travel: Travel | null = null
let growing = 1
let arriving = 1

export function go(path: string, { into, push = true }: Aim = {}) {
  const { level } = view
  if (!level) return void boot(path, push)
  if (path === (travel ? travel.path : level.at)) return
  closePanel()
  light(null)
  hideFailure()
  hideStatus()
  stopGlide()
  zoom.pending = 0
  zoom.star = null
  growing = arriving = 1
  view.dim = 0
  const cluster = into ?? level.stars.find((star) => star.isCluster && star.at === path) ?? null
  const above = level.trail.find((place) => place.at === path)
  const how = cluster ? 'down' : above ? 'up' : 'jump'
  const label = cluster?.label ?? above?.title ?? ''
  view.focus = cluster
  view.isTravelling = true
  view.isWaiting = false
  const { grow, alpha } = view
  const hue = cluster?.hue ?? level.hue
  const own: Travel = { how, path, label, hue, from: level, grow, alpha, push, t: 0, ready: null, error: null }
  travel = own
  if (cluster) glideTo({ ...placeOf(level, cluster), distance: 0.1 * fitDistance(level) }, FLY, easeOut, easeBoth)
  load(path).then(
    (ready) => (own.ready = ready),
    (error: unknown) => (own.error = error),
  )
  showStatus(label ? `Loading ${label}` : 'Loading', how === 'down' ? 675 : 380)
}

export function up() {
  const above = view.level?.trail.at(-1)
  if (above && !travel) go(above.at)
}

export function showWhole() {
  if (!view.level || travel) return
  zoom.pending = 0
  glideTo(wholeOf(view.level), 0.7)
}

/** Runs in each frame: the new level grows, and the old one shrinks or flies past. */
export function stepTravel(dt: number) {
  if (growing < 1) {
    growing = Math.min(1, growing + dt / seconds(GROW))
    view.grow = easeOut(growing)
  }
  if (arriving < 1) {
    arriving = Math.min(1, arriving + dt / seconds(0.55))
    view.alpha = easeOut(arriving)
  }
  view.flash = Math.max(0, view.flash - dt / 0.85)
  if (travel) stepOut(travel, dt)
}

function stepOut(own: Travel, dt: number) {
  own.t += dt
  const p = clamp(own.t / seconds(own.how === 'down' ? FLY : OUT), 0, 1)
  if (own.how === 'down') view.dim = easeBoth(p)
  else {
    view.grow = lerp(own.grow, 0.04, easeIn(p))
    view.alpha = lerp(own.alpha, 0, easeIn(p))
  }
  view.isWaiting = p === 1
  if (p < 1) return
  if (own.error) return stay(own)
  if (!own.ready) return
  travel = null
  hideStatus()
  mount(own.ready, own.how, own.from, own.hue)
  if (own.push) pushPath(own.path)
}

const NOWHERE = ['Nothing is there', 'This address does not lead anywhere on the map.'] as const
const isNowhere = (error: unknown) => error instanceof LoadError && error.status === 404
const sentenceOf = (error: unknown) => (error instanceof Error ? error.message : '')

/** The new level failed to load: shows the whole old level again, and says what went wrong. */
function stay({ path, label, push, error }: Travel) {
  travel = null
  hideStatus()
  Object.assign(view, { dim: 0, focus: null, grow: 1, alpha: 1, isTravelling: false, isWaiting: false })
  showWhole()
  const [title, text] = isNowhere(error) ? NOWHERE : [`Could not open ${label || 'that place'}`, sentenceOf(error)]
  fail(title, text, ['Try again', () => go(path, { push })], ['Stay here', () => {}])
}

function mount(level: Level, how: Travel['how'] | 'first', from: Level | null = null, hue = level.hue) {
  closePanel()
  light(null)
  Object.assign(view, { level, focus: null, grow: 1, alpha: 1, dim: 0, flash: 0, flashHue: hue })
  view.isTravelling = view.isWaiting = false
  zoom.pending = 0
  zoom.star = null
  growing = arriving = 1
  const origin = how === 'up' && from ? leadingTo(from, level) : undefined
  if (origin) {
    arriving = view.alpha = 0
    lookFrom({ x: origin.x, y: origin.y, z: origin.z, distance: 0.1 * fitDistance(level) })
    glideTo(wholeOf(level), PULL, easeIn, easeBoth)
  } else {
    lookFrom(wholeOf(level))
    growing = view.grow = 0
    if (how === 'down') view.flash = 1
  }
  fillHeader(level, { go, showWhole })
  fillWays(level, go)
  void tintSky(level)
  if (!level.stars.length) showStatus('Nothing is here yet.', 0)
}

/** Finds the cluster that leads back to the level just left. On the way up, the view comes out of this cluster. */
function leadingTo(left: Level, level: Level): Star | undefined {
  const places = [left.at, ...left.trail.map((place) => place.at).reverse()]
  return places
    .map((at) => level.stars.find((star) => star.isCluster && star.at === at))
    .find((star) => star !== undefined)
}

/** Fades the new clouds in while the old ones fade out, on two canvases that take turns. */
async function tintSky(level: Level) {
  const [next, old] = page.clouds[0]?.className ? [page.clouds[1], page.clouds[0]] : page.clouds
  if (!next || !old) return
  await paintClouds(next, level)
  if (view.level !== level) return
  next.className = 'shown'
  old.className = ''
}

/** How many times the first level was asked for. Only the newest request counts. */
let boots = 0

async function boot(path: string, push: boolean) {
  const own = ++boots
  // The address may change while the first level is loading. If it does, go to the new place afterwards.
  const asked = pathOfHash()
  hideFailure()
  showStatus('Loading the map', 150)
  page.here.textContent = 'Loading'
  try {
    const level = await load(path)
    if (own !== boots) return
    hideStatus()
    mount(level, 'first')
    const isMoved = pathOfHash() !== asked
    if (push) pushPath(path)
    showHint()
    if (isMoved) followAddress()
  } catch (error) {
    if (own !== boots) return
    hideStatus()
    page.here.textContent = isNowhere(error) ? 'Not found' : 'Not loaded'
    const [title, text] = isNowhere(error) ? NOWHERE : ['The map did not load', sentenceOf(error)]
    const goToTop = () => {
      replacePath('')
      void boot('', false)
    }
    const top = path ? [['Go to the top', goToTop] as const] : []
    fail(title, text, ['Try again', () => void boot(path, push)], ...top)
  }
}

function followAddress() {
  const path = pathOfHash()
  if (view.level && path !== (travel ? travel.path : view.level.at)) go(path, { push: false })
}

/** Opens the level that the address names, and follows the browser's history from then on. */
export function startTravels() {
  addEventListener('popstate', followAddress)
  addEventListener('hashchange', followAddress)
  void boot(pathOfHash(), false)
}
