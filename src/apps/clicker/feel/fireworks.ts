// Bursts of sparks behind the button. They share one loop, which ends when the last spark is out.
import { now } from '#common/clock.ts'
import { wantsLessMotion } from '#ui/less-motion.ts'

interface Spark {
  x: number
  y: number
  vx: number
  vy: number
  life: number
  readonly colour: string
}

const MOST = 600
const REST_MS = 160

export function openSky(canvas: HTMLCanvasElement) {
  const pen = canvas.getContext('2d')
  let sparks: Spark[] = []
  let frame = 0
  let last = 0

  function burst(isBig: boolean) {
    const x = canvas.clientWidth * (0.15 + 0.7 * Math.random())
    const y = canvas.clientHeight * (0.1 + 0.3 * Math.random())
    const hue = 360 * Math.random()
    const wanted = isBig ? 40 : 26
    const count = Math.min(wanted, MOST - sparks.length)
    for (let i = 0; i < count; i++) {
      const turn = (2 * Math.PI * i) / wanted
      const speed = (isBig ? 1.8 : 1.4) + 2.2 * Math.random()
      const colour = `hsl(${Math.round(hue + 40 * Math.random()) % 360} 95% 62%)`
      sparks.push({ x, y, vx: speed * Math.cos(turn), vy: speed * Math.sin(turn), life: 1, colour })
    }
  }

  function draw() {
    if (!pen) return
    const { clientWidth, clientHeight } = canvas
    const sharp = devicePixelRatio
    const width = Math.round(clientWidth * sharp)
    const height = Math.round(clientHeight * sharp)
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    pen.setTransform(sharp, 0, 0, sharp, 0, 0)
    pen.clearRect(0, 0, clientWidth, clientHeight)
    pen.globalCompositeOperation = 'lighter'
    let left = 0
    for (const spark of sparks) {
      if (spark.life <= 0.02) continue
      sparks[left++] = spark
      pen.globalAlpha = spark.life
      pen.fillStyle = spark.colour
      pen.beginPath()
      pen.arc(spark.x, spark.y, 1.2 + 1.6 * spark.life, 0, 2 * Math.PI)
      pen.fill()
      spark.x += spark.vx
      spark.y += spark.vy
      spark.vy += 0.045
      spark.vx *= 0.985
      spark.life *= 0.955
    }
    sparks.length = left
    frame = left > 0 ? requestAnimationFrame(draw) : 0
  }

  return {
    /**
     * Sets off a burst of sparks, or three if `isBig`. A small burst is skipped if another one has just gone off. Does
     * nothing if the user wants less motion.
     */
    launch(isBig = false) {
      if (wantsLessMotion() || (!isBig && now() - last < REST_MS)) return
      last = now()
      for (let i = 0; i < (isBig ? 3 : 1); i++) burst(isBig)
      if (frame === 0) frame = requestAnimationFrame(draw)
    },
    end() {
      cancelAnimationFrame(frame)
      sparks = []
    },
  }
}
