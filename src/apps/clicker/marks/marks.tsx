import { useId } from 'react'
import type { Badge } from '../rules/game.ts'
import type { Milestone } from '../rules/trip.ts'
import styles from './marks.module.css'
import { pictureOf, SIDE } from './picture.ts'
import { MARKS } from './places.ts'
import { runnerPicture } from './runner.ts'

/** A milestone's label is also the name of its picture. For milestones without a label, the picture is named here. */
const NAMES: Readonly<Record<string, string>> = {
  'The next town over': 'Next town',
  Venus: 'Venus',
  Saturn: 'Saturn',
  Neptune: 'Neptune',
}

/**
 * The picture of "Home", "Beyond" or a milestone. Write the place's name next to the picture, for people who can't see
 * it.
 */
export function PlaceMark({ of, size = 40 }: { of: Milestone | 'Home' | 'Beyond'; size?: number }) {
  const name = typeof of === 'string' ? of : (of.label ?? NAMES[of.name] ?? 'Home')
  const draw = MARKS[name]
  if (!draw) return null
  return <img className={styles.dots} width={size} height={size} alt="" src={pictureOf(name, SIDE, SIDE, draw)} />
}

export function Runner({ step = 0, size = 54 }: { step?: number; size?: number }) {
  return <img className={styles.dots} width={size} alt="" src={runnerPicture(step)} />
}

type Metal = readonly [low: string, middle: string, high: string]

const METALS = {
  copper: ['#6f4026', '#c98a5a', '#f4cfa8'],
  silver: ['#565a70', '#a9b0c6', '#f1f4ff'],
  gold: ['#8a5a12', '#e2ab3c', '#fff0b8'],
  amethyst: ['#3f2a86', '#9a7cf0', '#e6dcff'],
  ruby: ['#7c1d48', '#f0568c', '#ffd3e4'],
  ice: ['#0f5a66', '#37c3c9', '#d2fbf6'],
} satisfies Record<string, Metal>
const NOT_WON: Metal = ['#1a1426', '#2c2340', '#45375f']

/** What each badge looks like: the text on it, and a metal that shows how rare the badge is. */
const LOOKS: Readonly<Record<string, readonly [words: string, metal: keyof typeof METALS]>> = {
  first: ['1', 'copper'],
  c100: ['100', 'copper'],
  c1k: ['1K', 'silver'],
  c10k: ['10K', 'gold'],
  c100k: ['100K', 'amethyst'],
  c1m: ['1M', 'ruby'],
  r25: ['25', 'copper'],
  r100: ['100', 'gold'],
  r500: ['500', 'ruby'],
  fast: ['10/s', 'ice'],
}

const SHIELD = 'M26 3l19 8v15c0 12-8 20-19 24C15 46 7 38 7 26V11Z'
const FLAME = 'M26 3C31 11 43 16 43 30a17 17 0 0 1-34 0C9 21 15 18 17 10C21 12 23 14 24 17C27 13 27 8 26 3Z'

export function BadgeMark({ id, isWon = true, size = 52 }: Pick<Badge, 'id'> & { isWon?: boolean; size?: number }) {
  const fill = useId()
  const [words, metal] = LOOKS[id] ?? ['', 'copper']
  const [low, middle, high] = isWon ? METALS[metal] : NOT_WON
  const isRow = /^r\d/.test(id) || id === 'fast'
  const shape = isRow ? FLAME : SHIELD
  return (
    <svg viewBox="0 0 52 53" width={size} aria-hidden="true">
      <linearGradient id={fill} x1="0" y1="0" x2=".7" y2="1">
        <stop stopColor={high} />
        <stop offset=".45" stopColor={middle} />
        <stop offset="1" stopColor={low} />
      </linearGradient>
      <path d={shape} fill={`url(#${fill})`} stroke={low} strokeWidth="2.5" strokeLinejoin="round" />
      <text
        x="26"
        y={isRow ? 37 : 32}
        textAnchor="middle"
        fontWeight="780"
        fontSize={words.length > 3 ? 12 : words.length > 2 ? 14 : 18}
        fill={isWon ? low : 'var(--faint)'}
      >
        {words}
      </text>
    </svg>
  )
}
