// The product's logo as pixels: its mascot, the vyk, in a cloak and with a key.

/** One character per pixel: a letter is a colour, a dot is transparent. */
const ROWS = [
  '...kk..........kk...',
  '..kabk........kbak..',
  '..kabbk......kbbak..',
  '..kabnbk....kbnbak..',
  '..kamnnbk..kbnnmak..',
  '..kamnnbkkkkbnnmak..',
  '..kabollllllllobak..',
  '..kaooolllllloooak..',
  '..koooollllllooook..',
  '.kdoookooooookooodk.',
  '.kdookwkooookwkoodk.',
  '.kdookkkooookkkoodk.',
  'kccdookooooookoodcck',
  'kcccooocllllcoooccck',
  '.kccccccckkccccccck.',
  '.keccccckkkkcccccek.',
  '..keecccckkcccceek..',
  '...kkeeecccceeekk...',
  '...kmkkkkkkkkkkmk...',
  '..kmnnnnnnnnnnnnmk..',
  '..kpmmmmmwwmmmmmpk..',
  '.kqppqqpwvvwpqqppqk.',
  '.kqpbpppwvvwpppbpqk.',
  '.kpbbpppcwwcpppbbpk.',
  'kqpbpppecwwcepppbpqk',
  'kppbppbecwwwebppbppk',
  'kpbbppbecwwcebppbbpk',
  'kpbvppbberrrbbppvbpk',
  'kvbvpbooeeeeoobpvbvk',
  '.kvvkoollkkllookvvk.',
  '..kkkccckcckccckkk..',
  '....kkkkkkkkkkkk....',
] as const

const COLOURS: Readonly<Record<string, string>> = {
  k: '#120b1c',
  v: '#2a1c4a',
  a: '#3d2d66',
  b: '#5f4699',
  p: '#7d5bc4',
  q: '#a984e8',
  r: '#c9b2f5',
  m: '#b13a86',
  n: '#e8609c',
  w: '#ffffff',
  c: '#f5e5d8',
  e: '#d8bfae',
  o: '#e07a1c',
  l: '#f49a45',
  d: '#a34f16',
}

const SIDE = 35
const LEFT = 7
const TOP = 1
export const MARK_VIEW_BOX = `0 0 ${SIDE} ${SIDE}`

/**
 * Returns the rectangles that draw a run of pixels. The first one reaches to the last pixel of its colour, and the
 * other colours in between are drawn on top of it.
 */
function strokes(run: string, x: number, y: number): string[] {
  const [letter = ''] = run
  if (!letter) return []
  const reach = run.lastIndexOf(letter) + 1
  const upon = [...run.slice(0, reach).matchAll(new RegExp(`[^${letter}]+`, 'g'))]
  return [
    `<rect x="${x}" y="${y}" width="${reach}" height="1" fill="${COLOURS[letter]}"/>`,
    ...upon.flatMap((other) => strokes(other[0], x + other.index, y)),
    ...strokes(run.slice(reach), x + reach, y),
  ]
}

/** The logo as SVG rectangles. The `<svg>` around them needs `MARK_VIEW_BOX` as its view box. */
export const CARD_BACK_MARK = ROWS.flatMap((row, y) =>
  [...row.matchAll(/[^.]+/g)].flatMap((run) => strokes(run[0], LEFT + run.index, TOP + y)),
).join('')
