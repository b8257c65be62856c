// What the map knows about a star, in words.
import { grouped } from '../../numbers.ts'
import type { Level, Sort, Star } from '../level.ts'

/** The words for the relations between two stars. The name of the other star comes between the two parts. */
const TIES: Readonly<Record<string, Readonly<Record<string, readonly [string, string]>>>> = {
  mentioned: { to: ['Named in ', ''], from: ['Names ', ''], both: ['', ' and it name each other'] },
  'part of': { to: ['', ' is part of it'], from: ['Part of ', ''], both: ['', ' and it are part of each other'] },
  'comes from': { to: ['', ' comes from it'], from: ['Comes from ', ''], both: ['', ' and it come from each other'] },
}

type Tie = readonly [before: string, name: string, after: string]

/**
 * Returns how a star from another level is related to this level, or to one of its stars, as three parts of a text:
 * "Part of ", "Whale" and "". Returns null if it is not related.
 */
export function tieOf(level: Level, star: Star): Tie | null {
  const words = TIES[star.rel]?.[star.how] ?? TIES[star.rel]?.to
  return words ? [words[0], star.via?.label ?? level.title, words[1]] : null
}

export const nameOf = (star: Star) => star.label || '(no name)'

/** What sort of thing a star is, and where it lives: "Organism · in Whale". */
export function sortOf(star: Star): string {
  const home = /^related, in (.+)/.exec(star.sub)?.[1]
  const sort = star.dom || (star.isCluster ? '' : 'Not sorted yet')
  return [sort, home && home !== sort ? `in ${home}` : ''].filter(Boolean).join(' · ')
}

const plain = (text: string) => text.toLowerCase().replaceAll(/[^a-z0-9]/g, '')

/** The star's second line; "" if the name already begins with it. */
export const subOf = (star: Star) => (plain(star.label).startsWith(plain(star.sub)) ? '' : star.sub)

/** Whether the reader's answer for this level contains a text about each star, except perhaps the centre. */
export const isExplained = (level: Level) => /^(sorvane|path|ties|memes|brain)(\/|$)/.test(level.at)

/** The lines under a star's name beside the pointer. */
export function tipLines(level: Level, star: Star): string[] {
  const inside = star.isCluster && star.n > 0 ? `${grouped(star.n)} inside` : ''
  if (level.isTop && star.about) return [sentence(star.about)]
  if (level.sorts.length === 0 || star.isCentre)
    return [inside, star.isCentre ? 'The page for this whole group' : '', subOf(star)].filter(Boolean)
  const what = star.rel ? [sortOf(star), tieOf(level, star)?.join('') ?? ''] : [star.group?.label ?? '']
  return [...what, inside].filter(Boolean)
}

const sentence = (about: string) =>
  about
    .trim()
    .replace(/\.$/, '')
    .replace(/^./u, (letter) => letter.toUpperCase())

/**
 * Returns the kinds of stars that a star has links to. Those of this level come first, then the most frequent ones, and
 * "Not sorted yet" is last.
 */
export function tiedSorts(star: Star): { readonly sort: Sort; readonly n: number }[] {
  const counts = new Map<Sort, number>()
  for (const { star: other } of star.ties) if (other.group) counts.set(other.group, (counts.get(other.group) ?? 0) + 1)
  const place = (sort: Sort) => (sort.isHome ? 0 : sort.label === 'Not sorted yet' ? 2 : 1)
  return [...counts]
    .map(([sort, n]) => ({ sort, n }))
    .sort((a, b) => place(a.sort) - place(b.sort) || b.n - a.n || (a.sort.label < b.sort.label ? -1 : 1))
}

/** The page of the encyclopedia that a star stands for, or "". */
export function subjectOf(level: Level, star: Star): string {
  const isSubject = /^[a-z0-9][a-z0-9_:%-]{0,120}$/i.test(star.id) && !star.id.startsWith('part:')
  return /^dravo(\/|$)/.test(level.at) && !star.isCentre && isSubject && star.id !== 'quenrix' ? star.id : ''
}
