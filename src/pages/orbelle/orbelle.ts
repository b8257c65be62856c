// The whole network on one flat canvas. Draws only when something has changed.
import { grouped, TURN } from '../numbers.ts'
import { findReader, pageAddress } from '../reader.ts'
import '../maps.css'
import '../panel.css'
import './orbelle.css'
import { type Circle, layOut } from './circles.ts'
import { drawNames, forgetNames, keepNamesOut } from './names.ts'
import { page } from './page.ts'
import { drawOn, forgetSheets, showSheet } from './sheet.ts'
import { startTouch } from './touch.ts'
import { look, measure, show, stepGlide, view } from './view.ts'
import { loadWhole } from './whole-map.ts'

const pen = page.canvas.getContext('2d') as CanvasRenderingContext2D

/**
 * The time for drawing new circles in each frame, in milliseconds. New names get as much again. Both get half of it
 * while the map moves, and twice as much while the map rests.
 */
const SHARE = 1.5

/**
 * Measures the page again if its size has changed. If it is inside another page, it may get its size after the start,
 * without any event.
 */
function fitWindow() {
  if (view.W === innerWidth && view.H === innerHeight) return
  measure(page.canvas)
  forgetNames()
  forgetSheets()
  keepNamesOut([...document.querySelectorAll('.head > *, .tools')].map((part) => part.getBoundingClientRect()))
  show(undefined, false)
}

function frame(now: number) {
  requestAnimationFrame(frame)
  fitWindow()
  const isGliding = stepGlide(now)
  const [root] = view.circles
  if (!view.isDirty || !root || view.W === 0) return
  const { W, H, dpr, chosen, hovered } = view
  const isMoving = isGliding || now - view.movedAt < 120
  const share = isMoving ? SHARE / 2 : 2 * SHARE
  const isMoved = drawOn(root, look, W, H, dpr, share, isMoving)
  pen.setTransform(dpr, 0, 0, dpr, 0, 0)
  pen.clearRect(0, 0, W, H)
  showSheet(pen, look, W, H, dpr)
  if (chosen) drawRing(chosen)
  if (hovered && hovered !== chosen) drawRing(hovered)
  pen.globalAlpha = 1
  const isMore = drawNames(pen, root, look, W, H, dpr, share, isMoving)
  view.isDirty = isMoved || isMore || isGliding
}

function drawRing({ x, y, r, kids }: Circle) {
  const { k, tx, ty } = look
  pen.globalAlpha = 0.75
  pen.strokeStyle = '#fff'
  pen.lineWidth = 1.4
  pen.beginPath()
  pen.arc(x * k + tx, y * k + ty, kids.length ? r * k : Math.max(6, 1.87 * r * k), 0, TURN)
  pen.stroke()
}

async function start() {
  try {
    await findReader()
    page.back.href = pageAddress('sumaris')
    view.circles = layOut(await loadWhole())
  } catch (error) {
    console.error('[orbelle]', error)
    page.status.textContent = 'The network did not answer. Try again in a moment.'
    return
  }
  const kinds = view.circles.filter((circle) => circle.depth && circle.kids.length).length
  page.count.textContent = `${grouped(view.circles.length - 1)} things, ${grouped(kinds)} of them kinds with more under them`
  page.status.hidden = true
  await document.fonts.ready
  requestAnimationFrame(frame)
}

startTouch()
void start()
