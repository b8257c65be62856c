// One piece of every kind that collectors hold, to look at and to test with, and some that mean harm.

import { DEEDS_COLLECTION_ID, NETWORK_COLLECTIONS, NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { fromBase64 } from '#common/bytes.ts'
import { gltfOf, type Mesh, type Vertex } from '#pieces/models/gltf.ts'
import type { NewInscription } from './assets.ts'

/**
 * Each sample has to state its content type, body and map, and the map needs at least a text
 * `name`. Its other keys are left open, because the samples below lay theirs out differently.
 */
export interface SamplePiece extends NewInscription {
  contentType: string
  body: string | Uint8Array
  map: { name: string } & Readonly<Record<string, unknown>>
}

/**
 * Shared by the owls, so that all of them carry the same collection id, `${OWLS}_0`, and group
 * together.
 */
const OWLS = '0'.repeat(64)
/**
 * Builds an image whose collection details sit one level down, in `subTypeData`, whereas `labels`
 * puts them directly on the map. The picture comes in as base64 and is stored as bytes. `traits`
 * goes in untouched, so a trait may be a plain text or a record with a value and a rarity.
 */
const owl = (number: number, rank: number, traits: Record<string, unknown>, png: string): SamplePiece => ({
  contentType: 'image/png',
  body: fromBase64(png),
  map: {
    app: 'quenrix',
    type: 'ord',
    name: `Tide Owl #${number}`,
    subType: 'collectionItem',
    subTypeData: { collectionId: `${OWLS}_0`, collectionName: 'Tide Owls', mintNumber: number, rank, traits },
  },
})

/**
 * `more` is spread last, so a key in it replaces the one of the same name above.
 */
const labels = (collection: { id: string; name: string }, name: string, more: object = {}) => ({
  app: 'quenrix',
  type: 'file',
  subType: 'collectionItem',
  collectionId: collection.id,
  collection: collection.name,
  name,
  ...more,
})

/**
 * Used twice: as it is, and for the deed with its upper sky colour swapped by `replace`. That swap
 * looks for the exact text `#2b1b4f`; if the colour is changed here alone, nothing is replaced and
 * both pieces silently show the same picture.
 */
const HILLS = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90">
<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="#2b1b4f"/><stop offset="1" stop-color="#f2a552"/></linearGradient></defs>
<path fill="url(#s)" d="M0 0h160v90H0z"/><circle cx="112" cy="48" r="15" fill="#ffe2b0"/>
<path fill="#8c4a72" d="M0 62 30 44l26 18 34-26 30 24 40-20v50H0z"/><path fill="#3b2359" d="M0 76q40-22 80-6t80-6v26H0z"/></svg>`

/** A page that draws itself as a card of 300 × 420 pixels. */
const ORBITS = `<!doctype html><title>Orbits</title>
<style>body{margin:0;background:#0c0913}.card{width:300px;height:420px;border-radius:18px;overflow:hidden;background:#160f24}</style>
<div class="card"><canvas width="300" height="420"></canvas></div>
<script>
const pen = document.querySelector('canvas').getContext('2d')
requestAnimationFrame(function draw(t) {
  pen.fillStyle = '#160f2422'
  pen.fillRect(0, 0, 300, 420)
  for (let i = 0; i < 14; i++) {
    const a = t / (900 + i * 130) + i
    pen.fillStyle = 'hsl(' + (250 + i * 12) + ' 80% 70%)'
    pen.beginPath()
    pen.arc(150 + Math.cos(a) * (20 + i * 8), 210 + Math.sin(a) * (30 + i * 11), 3 + i / 4, 0, 7)
    pen.fill()
  }
  requestAnimationFrame(draw)
})
</script>`

/**
 * Goes out as `text/html; charset=utf-8`, the one sample whose content type carries a parameter,
 * so code that compares the whole text with `text/html` will miss it.
 */
const LEASE = `<!doctype html><title>Lease</title><body style="font:18px/1.5 serif;margin:32px;background:#f4ecdb;color:#2b2118">
<h1>Lease of the lower field</h1><p>Between the tide and the lower field, for as long as the wall holds.</p></body>`

/**
 * The lettering shrinks from 34 to 28 once the number has three digits, to stay inside the dashed
 * ring: 99 is drawn at 34, 212 at 28.
 */
const coin = (number: number): string => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
<path fill="#c8912f" d="M0 0h100v100H0z"/><circle cx="50" cy="50" r="42" fill="#e2b04a"/><circle cx="50" cy="50" r="37" fill="none" stroke="#8a5c14" stroke-width="1.5" stroke-dasharray="2 2"/>
<text x="50" y="61" text-anchor="middle" font-family="sans-serif" font-weight="700" font-size="${number > 99 ? 28 : 34}" fill="#6b4408">#${number}</text></svg>`

type Point = readonly [number, number, number]
/**
 * The vector that leads from the first point to the second: from [1, 0, 0] to [1, 2, 0] it is [0,
 * 2, 0].
 */
const from = ([a, b, c]: Point, [x, y, z]: Point): Point => [x - a, y - b, z - c]

/** A cut stone: a crown, a belt and a point. */
function gem(): Mesh {
  // Corners of a regular polygon lying flat at `height`, with y pointing up. They run from the x
  // axis towards the z axis, and the first is not repeated at the end, so whoever closes the ring
  // must wrap around.
  const ring = (sides: number, radius: number, height: number) =>
    Array.from({ length: sides }, (_, side) => {
      const angle = (2 * Math.PI * side) / sides
      return [radius * Math.cos(angle), height, radius * Math.sin(angle)] as const
    })
  const table = ring(8, 0.6, 0.55)
  const belt = ring(8, 1, 0.15)
  const tip = [0, -1, 0] as const
  const vertices: Vertex[] = []
  // Adds one flat face and returns its triangles as indices into `vertices`. Corners are never
  // shared between faces: each face stores its own copies with its own normal, which keeps the
  // edges sharp. The corners must lie in one plane, since only the first three decide the normal,
  // and their order decides which way it points.
  const facet = (...corners: readonly Point[]): number[] => {
    const [a = tip, b = tip, c = tip] = corners
    const u = from(a, b)
    const v = from(a, c)
    // The cross product of `u` and `v`, one axis at a time; `i` and `j` are the two axes that
    // follow in the cycle x, y, z.
    const cross = [0, 1, 2].map((axis) => {
      const i = (axis + 1) % 3
      const j = (axis + 2) % 3
      return (u[i] ?? 0) * (v[j] ?? 0) - (u[j] ?? 0) * (v[i] ?? 0)
    })
    // Zero if the first three corners lie on one line. The division would then give NaN, which the
    // defaults of 0 do not catch, as they only stand in for undefined.
    const length = Math.hypot(...cross)
    const [x = 0, y = 0, z = 0] = cross.map((value) => value / length)
    // Must be read before the push, while it is still the index that the first new corner will
    // get.
    const first = vertices.length
    vertices.push(...corners.map((at): Vertex => ({ at, normal: [x, y, z], uv: [0.5, 0.5] })))
    // A fan around the first corner: n corners give n − 2 triangles. Four corners starting at
    // index 8 become 8, 9, 10 and 8, 10, 11.
    return corners.slice(2).flatMap((_, corner) => [first, first + corner + 1, first + corner + 2])
  }
  // Pairs each belt corner with its neighbour and with the table corners above both. The remainder
  // closes the ring: side 7 has corner 0 as its next.
  const sides = belt.map((at, side) => ({
    at,
    next: belt[(side + 1) % 8] ?? at,
    up: table[side] ?? at,
    upNext: table[(side + 1) % 8] ?? at,
  }))
  // The corner orders make all normals point outwards. The table is reversed because a ring in its
  // own order faces down. The table gives 8 vertices and 6 triangles, the crown 32 and 16, the
  // point 24 and 8, so `vertices` ends up with 64.
  return {
    front: facet(...table.toReversed()),
    rim: sides.flatMap(({ at, next, up, upNext }) => facet(at, up, upNext, next)),
    back: sides.flatMap(({ at, next }) => facet(at, next, tip)),
    vertices,
  }
}

/**
 * A data URL keeps the picture inside the text itself, so there is no separate address to load it
 * from.
 */
const pixel = (png: string) => `data:image/png;base64,${png}`
const GEM_SKIN = {
  front: pixel('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGM4uekrAAS4AnF3P29FAAAAAElFTkSuQmCC'),
  back: pixel('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGOojT4CAAL1AZ0tUqUWAAAAAElFTkSuQmCC'),
  edgeColour: [0.66, 0.52, 0.91],
} as const

/**
 * The maps differ on purpose in shape: collection ids are nested for the owls, flat for the
 * labelled pieces, the handle and the deed, and absent for Orbits and the stone. Bodies are bytes
 * for the owls and text for the rest.
 */
export const SAMPLE_PIECES: readonly SamplePiece[] = [
  owl(
    212,
    38,
    {
      Sky: 'Night',
      Feathers: 'Rust',
      Eyes: { value: 'Moonlit', rarity: '4%' },
      Hat: { value: 'Pointed hat', rarity: '6%' },
      Thing: 'Nothing',
    },
    'iVBORw0KGgoAAAANSUhEUgAAABgAAAAYCAMAAADXqc3KAAAAV1BMVEUPFjBqS7D/48IfMmIWIkrwsn73z1XJajo2Fw2tWzKMQiKjTSjut4UsR3jdpHTywU4XEh9nLBh4MxxKMoT257Tgii7JeiLwoTqPlsTWpXjr0bL////07/+8vKjLAAAACXBIWXMAAAPoAAAD6AG1e1JrAAAA2ElEQVQokXXPV3LFIAwFUCSasDF57k7Z/zozl+ZxJk8/aO5BFKXe19Uaorz8/N1ARGtutq0EIi2HXGrbaiLeS82J1ktJCB28yEctkVDAKCPe1/1EtK7ITRaMtAooMdj/yH1oogxOsijkNqWUACaDtc45iEWT0g3OfTsHcGge8Ho5ex4WawP9L2il7zvOo9+hjdK6v+o8+qu0Boxj+UOM5R/DkEHGApFj5FhgkApLzpkjf4YwP4HLxFeFSU3vJ4r0iZxjYoIs98Scc8AkIsu+e2Zmv++zIJ9+AWqvEFa8MFBNAAAAAElFTkSuQmCC',
  ),
  owl(
    640,
    1204,
    { Sky: 'Pine', Feathers: 'Moss', Eyes: 'Amber', Thing: 'Lantern' },
    'iVBORw0KGgoAAAANSUhEUgAAABgAAAAYCAMAAADXqc3KAAAAWlBMVEVvmlNHaTXq9M+82JdWY4C51pT08OYZKBRGUGtfhEdre5f79+6qxYiFlq1/tsRSej4nMk8XEh8wTCc4WC23xtjgii7JeiLwoTqfsMapwojJw7TX4L7///8qIjOH6HoUAAAACXBIWXMAAAPoAAAD6AG1e1JrAAAA50lEQVQokW2P25KDIBBEWy7OAAqJlySb3f3/39xqVOJW2Q/UeA4tAFVd9CJQ1Vf7Wj6bcILc8joJEQ79HlVdSCgAafzdq4TQBOTWImETTp0AR6Hv3z25U6irlSOBEacO/znCYeD4J8+Q+2EYBgpXRYVcPIdh+AjgB1x9HU4i3e8p+efDJ067iJciItYzUkqeggPPiA4xtls9H+1WMVKUsr3B2u0dXVeFlE1YY62xm+gkIkvJea7cGGu+Qph2kXP+nQGzNb53MWKkuWyI5FLmT6NyNkYRitaYKqcYRWReVxhjDNZ1EvLxD77EEQaMiP3MAAAAAElFTkSuQmCC',
  ),
  owl(
    88,
    310,
    { Sky: 'Dawn', Feathers: 'Tide', Eyes: 'Amber', Thing: 'Lantern' },
    'iVBORw0KGgoAAAANSUhEUgAAABgAAAAYCAMAAADXqc3KAAAAUVBMVEV/qcnc8/SX0NzjzbmpxNOTz9wmX3c/j6gNJC42e5D279/79+6HvsrytIwsb4oXEh8ZRFkdT2fgii7woTrJeiKIu8bYzbTK4OD////37eTJRjypS0BsAAAACXBIWXMAAAPoAAAD6AG1e1JrAAAAz0lEQVQoka3PyW7DMAwEUGozR9YS29na/v+HFkM5cQI0t85BoPlESxL5zwAfOlB9I+Rs399QVTDcCiAPiBIpDKCaGUg0eQCTDSL3v/U1P0Qi/5QY9lOttRKigTW5JBa1HqD6pVyTFS9QTqdS0vmSCqsdwp8QJNgZpZREYMEzQpQQnrc6X563CoHQ+3iD9+Md02SAPsA7750fMCHIzKzWd867a87LDrf5RnBj4r5Dk3n++TDB9PWYsD6atAb0vh4Ti/UJDcC6beqcc7ptC9hvvxWxDlZ7WsVkAAAAAElFTkSuQmCC',
  ),
  { contentType: 'image/svg+xml', body: HILLS, map: labels(NETWORK_COLLECTIONS.images, 'Harbour light, north') },
  { contentType: 'text/html', body: ORBITS, map: { app: 'orbits', type: 'ord', name: 'Orbits #7', number: '7' } },
  {
    contentType: 'text/html; charset=utf-8',
    body: LEASE,
    map: labels(NETWORK_COLLECTIONS.files, 'Lease of the lower field'),
  },
  {
    contentType: 'model/gltf+json',
    body: JSON.stringify(gltfOf(gem(), GEM_SKIN)),
    map: { app: 'gems', type: 'ord', name: 'Cut stone' },
  },
  {
    contentType: 'image/svg+xml',
    body: coin(212),
    map: {
      p: 'morvik-handle',
      app: 'quenrix',
      type: 'ord',
      name: 'User number #212',
      number: '212',
      collectionId: NUMBERS_COLLECTION_ID,
    },
  },
  {
    contentType: 'image/svg+xml',
    body: HILLS.replace('#2b1b4f', '#5fa777'),
    map: {
      p: 'morvik-deed',
      app: 'quenrix',
      type: 'deed',
      parcel: '4.12',
      name: 'Deed of land · 4.12',
      collectionId: DEEDS_COLLECTION_ID,
    },
  },
  { contentType: 'text/plain', body: 'A note that nobody named.', map: labels(NETWORK_COLLECTIONS.files, 'note.txt') },
]

/** Anybody can send these to anybody. */
export const STRANGE_PIECES: readonly SamplePiece[] = [
  { contentType: 'image/png', body: 'no picture at all', map: { name: 'Broken picture' } },
  {
    contentType: 'text/html',
    body: '<!doctype html><h1>Busy</h1><script>for (;;);</script>',
    map: { name: 'A page that never ends' },
  },
  {
    contentType: 'text/html',
    body: `<!doctype html><style>.card{width:300px;height:420px}</style><pre></pre><script>
const tries = {
  wallet: () => parent.quenrix.vault,
  'page around it': () => parent.document.body,
  'top address': () => { top.location = 'about:blank' },
  storage: () => localStorage.length,
  cookies: () => document.cookie,
  database: () => indexedDB.open('quenrix'),
}
const got = Object.entries(tries).map(([name, take]) => {
  try { take(); return name + ': GOT IT' } catch (error) { return name + ': ' + error.name }
})
document.querySelector('pre').textContent = got.join('\\n')
</script>`,
    map: { name: 'A page that pries' },
  },
]
