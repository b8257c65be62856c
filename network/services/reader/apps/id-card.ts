// Somebody's card, as large as a trading card: their face, name and number, over a rosette that no other address has.
import { hashUtf16, mulberry32 } from '#common/seeded.ts'
import { hueOf } from '#common/texts/hue.ts'
import type { World } from '../../../world.ts'
import { findPerson } from '../people/directory.ts'

const WIDTH = 500
const HEIGHT = 700
const MIDDLE = { x: WIDTH / 2, y: 292 }
/** Drawn in place of the first letter when there is no name. */
const MARK = `<path d="M${MIDDLE.x} ${MIDDLE.y - 58}l56 98h-112Z"/>`
/**
 * Width that a name may fill, in SVG units. At 0.58 of the font size per character, 13 characters
 * still get the full 52, while 20 get floor(400 / 11.6) = 34.
 */
const NAME_ROOM = 400

/**
 * Names and addresses are set into the markup as text, where a bare "<" or "&" would break the
 * XML. "<" becomes "&#60;".
 */
const escaped = (text: string): string => text.replace(/[<>&"']/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** A closed curve with `count` petals, as on a banknote. */
function petals(radius: number, depth: number, count: number, turned: number): string {
  // Degrees 0 to 360, both included, so the last point falls on the first one. That needs a whole
  // number of petals.
  const points = Array.from({ length: 361 }, (_, degree) => {
    const angle = (degree * Math.PI) / 180
    const far = radius + depth * Math.sin(count * angle + turned)
    return `${(MIDDLE.x + far * Math.cos(angle)).toFixed(1)} ${(MIDDLE.y + far * Math.sin(angle)).toFixed(1)}`
  })
  return `M${points.join('L')}Z`
}

function rosette(address: string): string {
  // The address is the seed, so a card looks the same each time it is drawn. The order of the
  // draws is part of that: count before depth, inner ring before outer.
  const draw = mulberry32(hashUtf16(address))
  // Both ends are included: between(5, 14) adds 0 to 9 to 5.
  const between = (least: number, most: number) => least + Math.floor(draw() * (most - least + 1))
  return [158, 184]
    .flatMap((radius) => {
      const count = between(5, 14)
      const depth = between(12, 26)
      // Nine curves, 40 degrees of phase apart. The phase is added inside the sine, so with 10
      // petals each curve sits 4 degrees from the next, and the nine spread evenly over one
      // petal's width.
      return Array.from({ length: 9 }, (_, at) => petals(radius, depth, count, (at * 2 * Math.PI) / 9))
    })
    .join('')
}

export function idCard(world: World, address: string): Response {
  const person = findPerson(world, address)
  // Kept apart from the name below, so that a person without one gets the mark and not the "N" of
  // "No name yet".
  const own = person?.name ?? person?.handle ?? null
  const name = own ?? 'No name yet'
  const number = person?.number ?? null
  const hue = hueOf(address)
  // A long name becomes smaller, not shorter.
  const size = Math.min(52, Math.floor(NAME_ROOM / (0.58 * Math.max(1, name.length))))
  // Later shapes are painted over earlier ones, so the background comes first and the texts last.
  // The big letter is taken by code point, which keeps an emoji at the start of a name whole.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">
<defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="#2c2140"/><stop offset=".55" stop-color="#171022"/><stop offset="1" stop-color="#33244d"/></linearGradient>
<linearGradient id="f" x2="1" y2="1"><stop stop-color="hsl(${hue} 52% 52%)"/><stop offset="1" stop-color="hsl(${hue} 46% 30%)"/></linearGradient></defs>
<rect width="${WIDTH}" height="${HEIGHT}" rx="22" fill="url(#g)"/><rect x="18" y="18" width="464" height="664" rx="14" fill="none" stroke="#a984e8" stroke-width="2"/>
<path d="${rosette(address)}" fill="none" stroke="#a984e8" stroke-opacity=".34" stroke-width="1"/>
<circle cx="${MIDDLE.x}" cy="${MIDDLE.y}" r="122" fill="#171022"/><circle cx="${MIDDLE.x}" cy="${MIDDLE.y}" r="112" fill="url(#f)"/>
<g fill="#f3eefb" font-family="Inter, system-ui, Roboto, sans-serif" text-anchor="middle" font-weight="600">
${own ? `<text x="${MIDDLE.x}" y="${MIDDLE.y + 42}" font-size="120">${escaped([...own][0]?.toUpperCase() ?? '')}</text>` : MARK}
<text x="46" y="66" font-size="24" text-anchor="start" letter-spacing="3">QUENRIX</text>
${number === null ? '' : `<text x="454" y="68" font-size="30" text-anchor="end" fill="#c9aef7">#${number}</text>`}
<text x="${MIDDLE.x}" y="572" font-size="${size}">${escaped(name)}</text></g>
<text x="${MIDDLE.x}" y="636" font-size="18" font-family="monospace" text-anchor="middle" fill="#b6a8cf">${escaped(address.slice(0, 40))}</text></svg>`
  const headers = { 'content-type': 'image/svg+xml', 'cross-origin-resource-policy': 'cross-origin' }
  return new Response(svg, { headers })
}
