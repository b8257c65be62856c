// The map Sumaris, which shows the network one level at a time. This file draws the frames, and handles the page's
// buttons.

import { clamp } from '#common/numbers.ts'
import { startPulling } from '../pull-down.ts'
import { findReader, isFramed, pageAddress } from '../reader.ts'
import '../maps.css'
import '../panel.css'
import { isSorvane, type Level, type Star } from './level.ts'
import { startLive } from './live.ts'
import { page } from './page.ts'
import { drawFlash, drawLinks, drawRings, drawSky, drawStars, drawWaiting } from './sky/draw.ts'
import { measureControls, measureControlsIn } from './sky/keep-out.ts'
import { drawNames, forgetNames } from './sky/names.ts'
import { drawPulses } from './sky/pulses.ts'
import { fallIn, lightStar, startTouch, zoomByKey } from './touch.ts'
import { go, showWhole, startTravels, stepTravel, up } from './travel.ts'
import { camera, hasLessMotion, measure, project, screen, step, view } from './view.ts'
import { fadeCrumbs } from './words/header.ts'
import { closePanel, fillSorts } from './words/panel.ts'
import { tiedSorts } from './words/star-words.ts'

const pen = page.canvas.getContext('2d') as CanvasRenderingContext2D

function toWhole() {
  document.body.classList.add('leaves')
  setTimeout(() => location.assign(pageAddress('orbelle')), hasLessMotion ? 0 : 420)
}

const SLOW_FRAME = 0.032
const SLOW_FRAMES = 70

let last = 0
let slow = 0
let ticks = 0

/** Draws less sharply if the frames stay slow. A long pause does not count: the page was hidden. */
function watchSpeed(passed: number) {
  if (passed < 0.25) slow = Math.max(0, slow + (passed > SLOW_FRAME ? 1 : -1))
  if (slow <= SLOW_FRAMES || screen.dprCap <= 1) return
  screen.dprCap -= 0.5
  slow = 0
  forgetNames()
}

function frame(now: number) {
  requestAnimationFrame(frame)
  const passed = (now - last) / 1000
  last = now
  const dt = clamp(passed, 0.001, 0.05)
  watchSpeed(passed)
  measure(page.canvas)
  step(dt, stepTravel, toWhole)
  lightStar()
  if (ticks++ % 45 === 0) measureControls()
  page.sky.style.translate = `${(-34 * Math.sin(camera.yaw)).toFixed(1)}px ${(30 * camera.pitch).toFixed(1)}px`
  draw(dt)
}

function draw(dt: number) {
  pen.setTransform(screen.dpr, 0, 0, screen.dpr, 0, 0)
  pen.clearRect(0, 0, screen.W, screen.H)
  pen.globalCompositeOperation = 'lighter'
  drawSky(pen)
  const { level } = view
  if (!level) drawWaiting(pen)
  else if (level.stars.length) drawLevel(level, dt)
  pen.globalCompositeOperation = 'source-over'
  pen.globalAlpha = 1
}

function drawLevel(level: Level, dt: number) {
  project(level)
  drawRings(pen, level)
  drawLinks(pen, level)
  drawStars(pen, level)
  drawPulses(pen, level)
  drawFlash(pen)
  pen.globalCompositeOperation = 'source-over'
  drawNames(pen, level, dt)
  fallIn()
  showKey(level)
}

let keyOf: Star | null = null

/** Explains the colours of the lines from the star that the user points at, or else from the chosen one. */
function showKey(level: Level) {
  const lit = level.sorts.length && !view.isTravelling ? (view.hovered ?? view.chosen) : null
  if (lit === keyOf) return
  keyOf = lit
  const sorts = lit ? tiedSorts(lit) : []
  page.key.hidden = sorts.length === 0
  page.hint.classList.toggle('covered', !page.key.hidden)
  fillSorts(page.key, sorts, screen.isCompact ? 4 : 7)
  measureControlsIn(30)
}

function startKeys() {
  const onPress = (key: HTMLElement, run: () => void) => key.addEventListener('click', run)
  page.ravid.hidden = !isFramed
  onPress(page.back, up)
  onPress(page.whole, toWhole)
  onPress(page.sorvane, () => go('sorvane'))
  onPress(page.ravid, () => parent.postMessage({ type: 'sumaris-oasis' }, '*'))
  onPress(page.closer, () => zoomByKey(-1))
  onPress(page.farther, () => zoomByKey(1))
  onPress(page.fit, showWhole)
  page.name.href = pageAddress('sumaris')
  page.name.addEventListener('click', (event) => {
    event.preventDefault()
    go(isSorvane(view.level?.at ?? '') ? 'sorvane' : '')
  })
  page.crumbs.addEventListener('scroll', fadeCrumbs, { passive: true })
  addEventListener('resize', () => {
    forgetNames()
    fadeCrumbs()
    measureControlsIn(60)
  })
}

async function start() {
  measure(page.canvas)
  startTouch(toWhole)
  startPulling(page.panel, closePanel)
  requestAnimationFrame(frame)
  // Names that were drawn before the page's fonts had loaded are drawn again.
  void document.fonts.ready.then(forgetNames)
  await findReader().catch((error: unknown) => console.error('[sumaris]', error))
  startKeys()
  startTravels()
  startLive()
}

void start()
