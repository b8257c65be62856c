// The small map: the city from above, where the player is, and who else is there.
import { hsl, type Pen } from '#games/world3d/painting.ts'
import type { OasisBuilding, OasisLayout } from '../layout/layout.ts'
import { OASIS_DISTRICTS, PLAZA_HALF } from '../layout/places.ts'

interface MapEye {
  x: number
  z: number
  yaw: number
  /** The angle from which the user looks at the city from above; null while they walk. */
  orbit: number | null
}

export function drawOasisMap(
  canvas: HTMLCanvasElement,
  layout: OasisLayout,
  eye: MapEye,
  people: readonly { x: number; z: number }[] = [],
): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  // Draw in the page's pixels, so that a canvas with a higher resolution shows more detail.
  const size = canvas.clientWidth || canvas.width
  const fine = canvas.width / size
  pen.setTransform(fine, 0, 0, fine, 0, 0)
  const map = new CityMap(pen, size, layout)
  map.paintGround()
  for (const building of layout.buildings) map.paintBuilding(building)
  map.paintSights()
  map.nameDistricts()
  for (const { x, z } of people) map.dot(x, z, 2.6, '#7ee8a8')
  map.paintEye(eye)
  pen.strokeStyle = 'rgb(193 166 242 / 0.5)'
  pen.lineWidth = 1
  pen.strokeRect(0.5, 0.5, size - 1, size - 1)
}

const NAME_HIGH = 13

class CityMap {
  private readonly unit: number

  constructor(
    private readonly pen: Pen,
    private readonly size: number,
    private readonly layout: OasisLayout,
  ) {
    this.unit = size / 2 / layout.bound
  }

  private at(value: number): number {
    return (value + this.layout.bound) * this.unit
  }

  /** Paints a box. `x` and `z` are its middle, in units of the city. */
  private box(x: number, z: number, w: number, d: number, color: string): void {
    this.pen.fillStyle = color
    this.pen.fillRect(this.at(x - w / 2), this.at(z - d / 2), w * this.unit, d * this.unit)
  }

  /** Paints a mark that has the same size in pixels on every map. */
  private mark(x: number, z: number, side: number, color: string): void {
    this.pen.fillStyle = color
    this.pen.fillRect(this.at(x) - side / 2, this.at(z) - side / 2, side, side)
  }

  dot(x: number, z: number, radius: number, color: string): void {
    this.pen.fillStyle = color
    this.pen.beginPath()
    this.pen.arc(this.at(x), this.at(z), radius, 0, Math.PI * 2)
    this.pen.fill()
  }

  paintGround(): void {
    const { pen, size } = this
    const { edge, bound } = this.layout
    pen.clearRect(0, 0, size, size)
    pen.fillStyle = 'rgb(22 16 30 / 0.9)'
    pen.fillRect(0, 0, size, size)
    this.box(0, 0, 2 * edge, 2 * edge, 'rgb(255 255 255 / 0.06)')
    this.box(0, 0, 6, 2 * bound, 'rgb(214 160 120 / 0.35)')
    this.box(0, 0, 2 * bound, 6, 'rgb(214 160 120 / 0.35)')
    this.box(0, 0, 2 * PLAZA_HALF, 2 * PLAZA_HALF, 'rgb(227 213 186 / 0.28)')
  }

  paintBuilding({ cx, cz, w, d, h, hue, lot, door }: OasisBuilding): void {
    if (!lot) {
      this.box(cx, cz, w, d, hsl(hue, 0.55, 0.4 + 0.25 * Math.min(1, h / 58)))
      this.mark(door.x, door.z, 3, '#ffd08a')
      return
    }
    const { pen, unit } = this
    pen.strokeStyle = 'rgb(255 241 207 / 0.7)'
    pen.lineWidth = 1
    pen.setLineDash([3, 3])
    pen.strokeRect(this.at(cx - 8), this.at(cz - 8), 16 * unit, 16 * unit)
    pen.setLineDash([])
  }

  /** Paints the water, the gates and the arena. */
  paintSights(): void {
    const { pen, unit } = this
    const { gates, arena } = this.layout
    pen.strokeStyle = '#4aa8d6'
    pen.lineWidth = 2
    pen.beginPath()
    pen.arc(this.at(0), this.at(0), 9 * unit, 0, Math.PI * 2)
    pen.stroke()
    for (const { x, z } of gates) this.mark(x, z, 8, '#ffd27a')
    this.dot(arena.x, arena.z, arena.r * unit, 'rgb(185 139 255 / 0.55)')
    pen.strokeStyle = '#d8b8ff'
    pen.lineWidth = 1.5
    pen.stroke()
    this.mark(arena.door.x, arena.door.z, 4, '#ffd08a')
  }

  /** Writes the districts' names north and south of the city, each as near to its houses as there is room. */
  nameDistricts(): void {
    const { pen, size, layout } = this
    pen.font = '600 10px "Inter Variable", system-ui, sans-serif'
    pen.textAlign = 'center'
    pen.textBaseline = 'middle'
    const taken = [...layout.gates, layout.arena].map(({ x, z, r = 0 }: { x: number; z: number; r?: number }) => ({
      x: this.at(x),
      y: this.at(z),
      wide: 8 + 2 * r * this.unit,
      high: 8 + 2 * r * this.unit,
    }))
    for (const { id, name, hue } of OASIS_DISTRICTS) {
      const own = layout.buildings.filter(({ app, lot }) => app.district === id && !lot)
      const middle = own[Math.floor(own.length / 2)]
      if (!middle) continue
      const wide = pen.measureText(name).width + 8
      const far = (x: number, y: number) => Math.hypot(x - this.at(middle.cx), y - this.at(middle.cz))
      let best: { x: number; y: number } | null = null
      for (const y of [8, 21, size - 21, size - 8])
        for (let x = wide / 2 + 2; x <= size - wide / 2 - 2; x += 3) {
          if (best && far(best.x, best.y) <= far(x, y)) continue
          const isFree = !taken.some(
            (one) => Math.abs(one.y - y) < (one.high + NAME_HIGH) / 2 && Math.abs(one.x - x) < (one.wide + wide) / 2,
          )
          if (isFree) best = { x, y }
        }
      if (!best) continue
      taken.push({ ...best, wide, high: NAME_HIGH })
      pen.fillStyle = hsl(hue, 0.8, 0.8)
      pen.fillText(name, best.x, best.y)
    }
  }

  /** Shows where the user is: an arrow while they walk, a dot at the rim while they look from above. */
  paintEye({ x, z, yaw, orbit }: MapEye): void {
    const { pen } = this
    if (orbit !== null) {
      const far = 0.98 * this.layout.bound
      this.dot(Math.sin(orbit) * far, Math.cos(orbit) * far, 4, '#fff')
      return
    }
    const px = this.at(x)
    const py = this.at(z)
    const dx = -Math.sin(yaw)
    const dy = -Math.cos(yaw)
    pen.beginPath()
    pen.moveTo(px + 9 * dx, py + 9 * dy)
    pen.lineTo(px - 4.5 * (dx + dy), py - 4.5 * (dy - dx))
    pen.lineTo(px - 4.5 * (dx - dy), py - 4.5 * (dy + dx))
    pen.closePath()
    pen.strokeStyle = '#000'
    pen.lineWidth = 1
    pen.stroke()
    pen.fillStyle = '#fff'
    pen.fill()
  }
}
