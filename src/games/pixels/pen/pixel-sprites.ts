// The sprites of the ski game: skier, scenery, flags, ramp and medals. The medals are also on the leaderboards.
import { type PixelSprite, type PixelSpriteOptions, paintPixelSprite } from './pixel-sprite.ts'

/**
 * The rows of a picture from top to bottom, one letter for each pixel. A letter that the palette
 * lacks, such as the dot, stays transparent. The longest row sets the width, so a row that is too
 * short leaves its right end empty.
 */
type Rows = readonly string[]

/**
 * This and the next three pictures are 11 pixels wide and 14 high, so that they can share the
 * anchor in SKIER and swap without a jump. The darker red R is on the right side only, as shading.
 */
const FRONT: Rows = [
  '...AAAAA...',
  '..AAEEAAA..',
  '..ASSSSSA..',
  '..SeSSSeS..',
  '...SSZSS...',
  '...rrwrr...',
  '..rrrwrrR..',
  '.rrrrrrrRR.',
  '.rr.rrr.RR.',
  '.S..rrr..S.',
  '.p..qqq..p.',
  '.p.qq.qq.p.',
  'p..qq.qq..p',
  'p..ee.ee..p',
]
/**
 * The turn to the right shows in the eyes: they are in columns 3 and 7 in FRONT and in columns 5
 * and 8 here. DIAG and SIDE have a single eye, in columns 7 and 8.
 */
const SLIGHT: Rows = [
  '...AAAAA...',
  '..AAAEEAA..',
  '..AASSSSS..',
  '..ASSeSSe..',
  '...SSSSZ...',
  '...rrrwr...',
  '..rrrrwrR..',
  '.rrrrrrrRR.',
  '.rrrrrr.RR.',
  'pS..rrr..S.',
  '.p..qqqq.p.',
  '..pqqq.qqp.',
  '..pqq..qq.p',
  '...ee..ee.p',
]
const DIAG: Rows = [
  '....AAAAA..',
  '...AAAEEA..',
  '...AAASSS..',
  '...AASSeS..',
  '....SSSSZ..',
  '...rrrrw...',
  '..rrrrrrr..',
  '.rrrrrrrrS.',
  'prrRrrrr.p.',
  '.pS.rrrr.p.',
  '..p.qqqqqp.',
  '...qqqqqq.p',
  '..qqq..qq.p',
  '..ee...ee..',
]
const SIDE: Rows = [
  '....AAAAA..',
  '...AAAAEA..',
  '...AAAASS..',
  '...AAASSe..',
  '....ASSSS..',
  '...rrrrr...',
  '..rrrrrr...',
  '..rrRRrrrS.',
  '.prrrRRr.p.',
  'p..rrrrr.p.',
  '...qqqqqq.p',
  '..qqqqqqq.p',
  '..qqq.qqq..',
  '..eee.eee..',
]
/**
 * Makes the left-facing pictures from the right-facing ones, with the shading mirrored too. Rows
 * must have their full width, dots included, or the mirrored picture would shift. The anchor can
 * stay: in 11 columns, column 5 is the middle and mirrors to 10 - 5 = 5.
 */
const reversed = (rows: Rows): Rows => rows.map((row) => [...row].reverse().join(''))

/**
 * The middle column and the lowest of the 14 rows, so the drawing point is at the skier's feet.
 */
const SKIER = { ax: 5, ay: 13 }
/**
 * For pictures that list only their left half. The last letter of a row lies at the middle and is
 * doubled: '.....l' becomes '.....lL.....'. Six letters make a width of 12, and without an anchor
 * of its own the sprite stands on column 6 of its lowest row.
 */
const SHADED = { half: true, shade: true }

/** A small flag. `cloth` is the letter of its colour. */
const pennant = (cloth: string): Rows =>
  ['k##...', 'k####.', 'k#####', 'k###..', 'k#....', 'k.....', 'k.....'].map((row) => row.replaceAll('#', cloth))

/** A medal. `light` and `dark` are the letters of its metal's colours. */
const medal = (light: string, dark: string): Rows =>
  [
    'FF.....ff',
    'FFF...fff',
    '.FFF.fff.',
    '..FFwff..',
    '...FFf...',
    '...111...',
    '..1w112..',
    '.1w11112.',
    '.1111112.',
    '.1111122.',
    '..11222..',
    '...222...',
  ].map((row) => row.replaceAll('1', light).replaceAll('2', dark))

/**
 * Each name has its rows and, where needed, options. Without an anchor, the middle of the lowest
 * row is used: a bush of 8 by 4 pixels gets (4, 3). Flags and pennants set `ax` to 0 because their
 * pole is the first column, so the pole stands on the point and the cloth hangs to its right.
 * 'guy-fallen' has its anchor in row 3 of 0 to 5, so two rows lie below the point. Other code
 * finds sprites by these names, for example `medal1` to `medal3` by the place, so a new name must
 * be changed there too.
 */
const SPRITES: Readonly<Record<string, readonly [Rows, PixelSpriteOptions?]>> = {
  'guy-front': [FRONT, SKIER],
  'guy-slight': [SLIGHT, SKIER],
  'guy-diag': [DIAG, SKIER],
  'guy-side': [SIDE, SKIER],
  'guy-front-l': [reversed(FRONT), SKIER],
  'guy-slight-l': [reversed(SLIGHT), SKIER],
  'guy-diag-l': [reversed(DIAG), SKIER],
  'guy-side-l': [reversed(SIDE), SKIER],
  'guy-tuck': [
    [
      '...AAAAA...',
      '..AAEEAAA..',
      '..ASeSeSA..',
      '..rSSZSSr..',
      '.rrrrrrrRR.',
      'prrrrrrrRRp',
      'p.qqqrqqq.p',
      'p.qqq.qqq.p',
      '..eee.eee..',
    ],
    { ax: 5, ay: 8 },
  ],
  'guy-air': [
    [
      '....AAAAA..',
      '...AAEEAAA.',
      'p..ASSSSSAp',
      '.p.SeSSSeSp',
      '.pS.SSZSSS.',
      '..rrrwrrrR.',
      '...rrwrrR..',
      '...rrrrrR..',
      '...rrrrr...',
      '...qqqqq...',
      '..qqq.qqq..',
      '..ee...ee..',
    ],
    { ax: 5, ay: 11 },
  ],
  'guy-spread': [
    [
      'p..AAAAA..p',
      '.pAAEEAAAp.',
      '.SASSSSSAS.',
      '.rrSeSeSrr.',
      '..rrSZSrR..',
      '...rrwrR...',
      '...rrrrR...',
      '..qqrrqqq..',
      '.qqq...qqq.',
      'qqq.....qqq',
      'ee.......ee',
    ],
    { ax: 5, ay: 10 },
  ],
  'guy-fallen': [
    ['..p.....p.....', '.AAA..rr.p....', 'AASSrrrrrqqqq.', 'AeSSrrwrrrqqee', '.SS.RRRRqqq...', '....S...eee...'],
    { ax: 7, ay: 3 },
  ],
  'guy-hole': [['S.......S', 'r.AAAAA.r', 'rAAEEAAAr', '.ASSSSSA.', '.SeSSSeS.', '..SSSSS..'], { ax: 4, ay: 5 }],
  pine: [
    [
      '.....l',
      '....gl',
      '....lg',
      '...glg',
      '..glgg',
      '....lg',
      '...lgg',
      '..gggl',
      '.glggg',
      '...ggl',
      '..lggg',
      '.ggglg',
      'gglggg',
      '....bb',
    ],
    SHADED,
  ],
  snowpine: [
    [
      '.....z',
      '.....g',
      '....gz',
      '....gg',
      '...zzg',
      '...ggg',
      '...zgg',
      '..zzzg',
      '..gggg',
      '..zggg',
      '.zzzgg',
      '.ggggg',
      '.....b',
      '.....b',
    ],
    SHADED,
  ],
  oak: [
    [
      '...ccc',
      '..clcc',
      '.cllcc',
      '.clccc',
      'ccccll',
      'cclccc',
      'cccccc',
      '.cclcc',
      '...ccc',
      '....bb',
      '.....b',
      '....bb',
    ],
    SHADED,
  ],
  palm: [
    [
      '....lll..ll.....',
      '..llggllllgll...',
      '.llGGGglgGGgll..',
      '.lG.lGgGgGlGgl..',
      'lG.lG.GubG.lGgl.',
      'l..lG..ub...lGl.',
      '...l...ub....l..',
      '.......uub......',
      '........ub......',
      '........ub......',
      '........uub.....',
      '.........ub.....',
      '.........ubb....',
      '........tubbT...',
    ],
    { ax: 10, ay: 13 },
  ],
  dead: [
    [
      'b...b...b.',
      '.b..b..b.b',
      '.bb.b.bb.b',
      'b.bbb.b.b.',
      '.b.bbbbb..',
      '..bbbB....',
      '....bB....',
      '....bB....',
      '....bB....',
      '...bbBB...',
    ],
  ],
  acacia: [
    [
      '....llllllll....',
      '..lllcllllclccC.',
      '.lccclccccccCCCC',
      '..CCCCCCCCCCCC..',
      '...b..bb..b.....',
      '....b.ub.b......',
      '.....bub........',
      '......ubb.......',
    ],
    { ax: 7, ay: 7 },
  ],
  cactus: [['...c', '..cl', 'c.cc', 'l.cl', 'c.cc', 'cccl', '..cc', '..cl', '..cc', '..cc'], SHADED],
  bush: [['..llc...', '.lclclC.', 'lcclccCC', 'cCccCCCC']],
  reeds: [['u..u..', 'u.lu.u', 'l.ll.u', 'llLlLl', 'LlLLlL']],
  rock: [['...yyyy...', '..yyyyyY..', '.yyyyyyYY.', 'yyyyyyyYYY', 'YYYYYYYYYY']],
  boulder: [
    [
      '....yyyyyy....',
      '..yyxxyyyyyY..',
      '.yyxyyyyyyyYY.',
      '.yyyyyyYyyyYY.',
      'yyyyyyYYyyyYYY',
      'yyyYyyyyyyYYYY',
      '.YYYYYYYYYYYY.',
    ],
  ],
  stump: [['.hhhh.', 'bhuuhb', 'bhhhhB', '.bbBB.']],
  snowmound: [['...wwww...', '.wwwwwwwz.', 'wwwwwwwzWW', '.zWWWWWWx.']],
  iceblock: [['.wwwwww.', 'wiiiiiiI', 'iiwiiiII', 'iiiiiiII', 'IIIIIIII']],
  iceberg: [
    [
      '......ww........',
      '.....wwiI.......',
      '....wwiiI..w....',
      '...wwiiiII.wiI..',
      '..wwiiiiIIwiiI..',
      '..wiiwiiIIiiiII.',
      '.wwiiiiIIIiiIII.',
      'jwiiiiiIIIiiIIIj',
      '.jjIIjjjjIIjjjj.',
    ],
  ],
  house: [
    [
      '.....rR.dd..',
      '....rrRRdd..',
      '...rrrRRRd..',
      '..rrrrRRRR..',
      '.rrrrrRRRRR.',
      'rrrrrrRRRRRR',
      '.mmmmmmnnnn.',
      '.mjimmmnjin.',
      '.mjimbbnjin.',
      '.mmmmbbnnnn.',
      '.mmmmbbnnnn.',
      '.NNNNbbNNNN.',
    ],
  ],
  lodge: [
    [
      '...wwwwwwwwwwwwww...',
      '..wwwwwwwwwwwwwwzz..',
      '.wwwwwwwwwwwwwwzzzW.',
      'wwwzwwwwzwwwwzzwWWWW',
      '.WuuWuuuuWuuuWuubbW.',
      '.buvvuuvvuAAuvvuvvB.',
      '.buvvuuvvuAAuvvuvvB.',
      '.buuuuuuuuAAuuuuubB.',
      '.bddddddddAAddddddB.',
      'wwwwwwwwwwwwwwwwwwWW',
    ],
  ],
  pillar: [
    ['nnnnNN', '.nnNN.', '.nnnN.', '.nNnN.', '.nnnN.', '.nNnN.', '.nnnN.', '.nNnN.', '.nnnN.', '.nnNN.', 'nnnnNN'],
  ],
  ruin: [['nn..........', 'nnN..nnN....', 'nnnNnnnN..n.', 'NNnnnNNnnNnN', 'nnnNnnnnNNnN', 'NNNNNNNNNNNN']],
  flagR: [
    ['krrrr.', 'krrrrr', 'krrrRR', 'kRRRR.', 'k.....', 'k.....', 'k.....', 'k.....', 'k.....', 'k.....'],
    { ax: 0, ay: 9 },
  ],
  flagB: [
    ['kFFFF.', 'kFFFFF', 'kFFFss', 'kssss.', 'k.....', 'k.....', 'k.....', 'k.....', 'k.....', 'k.....'],
    { ax: 0, ay: 9 },
  ],
  pennant: [['kaa...', 'kaaaa.', 'kaaaaa', 'kttt..', 'kt....', 'k.....', 'k.....', 'k.....'], { ax: 0, ay: 7 }],
  pennant1: [pennant('v'), { ax: 0, ay: 6 }],
  pennant2: [pennant('z'), { ax: 0, ay: 6 }],
  pennant3: [pennant('K'), { ax: 0, ay: 6 }],
  pennantB: [pennant('F'), { ax: 0, ay: 6 }],
  ramp: [
    [
      '...ovovovovov...',
      '..ovovovovovov..',
      '..wwwwwwwwwwwx..',
      '.WwwwwwwwwwwWXx.',
      '.WwwwwwwwwwWWXx.',
      'xWWwwwwwwwWWWXXx',
      'XxxxxxxxxxxxxXXX',
    ],
    { ax: 8, ay: 6 },
  ],
  medal1: [medal('v', 'V'), { ax: 4, ay: 11 }],
  medal2: [medal('z', 'X'), { ax: 4, ay: 11 }],
  medal3: [medal('K', 'J'), { ax: 4, ay: 11 }],
}

/**
 * Empty until the first request. Importing this module paints nothing, so it needs no document
 * until a sprite is asked for.
 */
const built = new Map<string, PixelSprite>()

/** Paints a sprite and saves it under its name. */
function makePixelSprite(name: string, rows: Rows, options: PixelSpriteOptions = {}): PixelSprite {
  // The canvas is painted once and then shared by all who ask for this name, so drawing on it
  // would change the sprite for everyone.
  const sprite = paintPixelSprite(rows, options)
  built.set(name, sprite)
  return sprite
}

/**
 * A flag of its own, because a map that is only partly filled would look finished if its size were
 * the test.
 */
let complete = false

/** Returns all sprites by name. The first call paints them. */
export function buildPixelSprites(): ReadonlyMap<string, PixelSprite> {
  // If painting throws, the flag stays false and the next call starts again from the first sprite.
  // Names that were already painted are then simply replaced in the map.
  if (!complete) for (const [name, [rows, options]] of Object.entries(SPRITES)) makePixelSprite(name, rows, options)
  complete = true
  // This is the map itself, not a copy. Its order is that of SPRITES, which is also the order on
  // the page of pictures.
  return built
}

/**
 * Even a request for one sprite paints the whole set the first time. Later requests are only a
 * lookup, and an unknown name gives undefined.
 */
export const pixelSprite = (name: string): PixelSprite | undefined => buildPixelSprites().get(name)
