// What a clan is: a crew of players across the network's games.

import { count, flag, line, listOf, number, oneOf, or, orNull, type Read, record, text } from '#common/shape.ts'
import { Color } from '#games/nations/nation.ts'
import { calledAt } from '#people/called-at.ts'
import { PersonName } from '#people/person-name.ts'

export const CLAN_MAX_PEOPLE = 50

export const CLAN_COLORS = [
  '#e63946',
  '#f4a261',
  '#ffd166',
  '#06d6a0',
  '#118ab2',
  '#7b61ff',
  '#ef476f',
  '#f1ecf8',
] as const

export const CLAN_ROLE_WORDS = { leader: 'Leader', officer: 'Officer', member: 'Member' } as const
export type ClanRole = keyof typeof CLAN_ROLE_WORDS

/** "ab-1 c" → "AB1C". */
export const cleanClanTag = (typed: string): string =>
  typed
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 5)

export const isClanTag = (tag: string): boolean => /^[A-Z0-9]{2,5}$/.test(tag)

const CLAN_NAME = 60
const Sign = { id: text, tag: or(line(5), ''), color: orNull(Color), name: or(line(CLAN_NAME), '') }
const Points = or(number, 0)

/** A clan in a list. */
export const ClanSummary = record({ ...Sign, members: or(count, 0), open: or(flag, false), points: Points })
export type ClanSummary = Read<typeof ClanSummary>

const person = { addr: text, name: orNull(PersonName), number: orNull(number) }
const Role = or(oneOf('leader', 'officer', 'member'), 'member' as const)
const Person = record(person)
const Member = record({ ...person, role: Role, points: Points })
type ClanPerson = Read<typeof Person>
export type ClanMember = Read<typeof Member>

/** One clan, with its people. */
export const ClanView = record({
  ...Sign,
  motto: or(text, ''),
  open: or(flag, false),
  points: Points,
  people: listOf(Member),
  /** Who asks to join. */
  asks: listOf(Person),
})
export type ClanView = Read<typeof ClanView>

const Line = record({ ...person, id: count, text })
export const ClanLines = listOf(Line)
export type ClanLine = Read<typeof Line>

/** What to call a person in a clan; "" if there is no such person. */
export function clanPersonLabel(person: Partial<ClanPerson> | null | undefined): string {
  if (!person) return ''
  const { name, number, addr = '' } = person
  if (name) return name
  return typeof number === 'number' ? `#${number}` : (calledAt(addr) ?? `${addr.slice(0, 6)}…`)
}

/**
 * Whether one person may remove another from their clan: the leader can remove anyone else, an officer only members.
 */
export const mayRemove = (mine: ClanRole, theirs: ClanRole): boolean =>
  theirs !== 'leader' && (mine === 'leader' || (mine === 'officer' && theirs === 'member'))
