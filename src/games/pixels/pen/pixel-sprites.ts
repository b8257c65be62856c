// The sprites of the 2D pixel games: skier, scenery, flags, ramp and medals.
import { type PixelSprite, type PixelSpriteOptions, paintPixelSprite } from './pixel-sprite.ts'

type Rows = readonly string[]

const FRONT: Rows = [
  '....kkk....',
  '...kkkkk...',
  '...kSSSk...',
  '...SeSeS...',
  '....SSZ....',
  '..rrwwwrR..',
  '.rrrrrrrRR.',
  '.rRrrrrRrR.',
  'pS.rrrrR.Zp',
  'p..rrrRR..p',
  'p..qq.qq..p',
  'p..qq.qq..p',
  '...qq.qq...',
  '...ee.ee...',
]
const SLIGHT: Rows = [
  '....kkkk...',
  '...kkkkkk..',
  '...kkSSSS..',
  '...kkSeSe..',
  '....ZSSS...',
  '..Rrrwwwr..',
  '.RRrrrrrrr.',
  '.RRrrrrRrr.',
  '.Z.rrrrr.Sp',
  'p..Rrrrr..p',
  'p..qqqqq..p',
  'p..qq.qq.p.',
  '..qq..qq...',
  '..eee.eee..',
]
const DIAG: Rows = [
  '.....kkkk..',
  '....kkkkkk.',
  '....kkkSSS.',
  '....kkSSeS.',
  '.....ZSSS..',
  '...RRrrww..',
  '..RRrrrrrr.',
  '..RRrrrrrSp',
  '..ZRrrrr..p',
  '.p.Rrrrr.p.',
  '.p.qqqqq.p.',
  'p.qqq.qq...',
  '.qqq.qq....',
  '.eeeeeeee..',
]
const SIDE: Rows = [
  '......kkkk.',
  '.....kkkkkk',
  '.....kkkSSS',
  '.....kkSSeS',
  '......ZSSS.',
  '....RRrrr..',
  '...RRrrrrr.',
  '...RRrrrSSp',
  '..pRRrrrr.p',
  '..p.qqqq..p',
  '.p.qqqqqq.p',
  '.p.qqq.qq..',
  'p..qq.qq...',
  '.eeeeeeeeee',
]
const reversed = (rows: Rows): Rows => rows.map((row) => [...row].reverse().join(''))

const SKIER = { ax: 5, ay: 13 }
const SHADED = { half: true, shade: true }

/** A pennant whose cloth has the given letter. */
const pennant = (cloth: string): Rows =>
  ['k##...', 'k####.', 'k#####', 'k###..', 'k#....', 'k.....', 'k.....'].map((row) => row.replaceAll('#', cloth))

/** A medal of a light and a dark metal. */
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
      '....kkk....',
      '...kkkkk...',
      '...kSSSk...',
      '..rSeSeSR..',
      '.rrrrrrrRR.',
      'pSrrrrrRRZp',
      'p.qqqqqqq.p',
      'p.qqq.qqq.p',
      '..eee.eee..',
    ],
    { ax: 5, ay: 8 },
  ],
  'guy-air': [
    [
      'p...kkk...p',
      'p..kkkkk..p',
      '.p.kSSSk.p.',
      '.S.SeSeS.Z.',
      '.rr.SSZ.RR.',
      '..rrrwwRR..',
      '...rrrrR...',
      '...rrrRR...',
      '...qqqqq...',
      '..qqq.qqq..',
      '..qq...qq..',
      '.eee...eee.',
    ],
    { ax: 5, ay: 11 },
  ],
  'guy-spread': [
    [
      '....kkk....',
      '...kkkkk...',
      'p..kSSSk..p',
      '.pSSeSeSZp.',
      '.rrrSSZRRR.',
      '...rrwRR...',
      '...rrrrR...',
      '..qqqqqqq..',
      '.qqq...qqq.',
      'eqq.....qqe',
      'ee.......ee',
    ],
    { ax: 5, ay: 10 },
  ],
  'guy-fallen': [
    ['..kk..p.......', '.kkSS.rrSp....', '.kkSerrrrrqq..', '.kkSSrrrRRqqqe', '..SprRRRR.qqee', '.p...Z...qqee.'],
    { ax: 7, ay: 3 },
  ],
  'guy-hole': [['S..kkk..S', 'r.kkkkk.r', 'rrkSeSeRr', '.XrSSSrX.', 'XjjjjjjjX', '.xXXXXXx.'], { ax: 4, ay: 5 }],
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
      '.....w',
      '....ww',
      '....gw',
      '...wgw',
      '..gwww',
      '....gw',
      '...gww',
      '..wggw',
      '.gwwww',
      '...ggw',
      '..wgww',
      '.ggggw',
      'gwgwww',
      '....bb',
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
      '...wwwwwwwwww...',
      '..wwwwwwwwwwww..',
      '..wwwwwwwwwwzz..',
      '.wwwwwwwwwwzzzz.',
      'oovvoovvoovvoovv',
      'OOVVOOVVOOVVOOVV',
      '.XXXXXXXXXXXXXX.',
    ],
    { ax: 8, ay: 6 },
  ],
  medal1: [medal('v', 'V'), { ax: 4, ay: 11 }],
  medal2: [medal('z', 'X'), { ax: 4, ay: 11 }],
  medal3: [medal('K', 'J'), { ax: 4, ay: 11 }],
}

const built = new Map<string, PixelSprite>()

/** Builds a sprite and keeps it under its name, in place of an older one. */
export function makePixelSprite(name: string, rows: Rows, options: PixelSpriteOptions = {}): PixelSprite {
  const sprite = paintPixelSprite(rows, options)
  built.set(name, sprite)
  return sprite
}

let complete = false

/** All sprites by name; the set is built with the first call. */
export function buildPixelSprites(): ReadonlyMap<string, PixelSprite> {
  if (!complete) for (const [name, [rows, options]] of Object.entries(SPRITES)) makePixelSprite(name, rows, options)
  complete = true
  return built
}

export const pixelSprite = (name: string): PixelSprite | undefined => buildPixelSprites().get(name)
