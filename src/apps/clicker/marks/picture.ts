// Small pictures. Each is drawn dot by dot when it is first needed, and then kept as a "data:" address.

type Put = (x: number, y: number, colour: string) => void
export type Draw = (put: Put) => void

/** Width and height of a mark, in dots. */
export const SIDE = 20

const made = new Map<string, string>()

export function pictureOf(name: string, width: number, height: number, draw: Draw): string {
  const known = made.get(name)
  if (known !== undefined) return known
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  const pen = canvas.getContext('2d')
  if (!pen) return ''
  draw((x, y, colour) => {
    pen.fillStyle = colour
    pen.fillRect(x, y, 1, 1)
  })
  const address = canvas.toDataURL()
  made.set(name, address)
  return address
}
