// Reads and changes the network's clans, and talks in them.
import { unixNow } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { flag, listOf, maybe, orNull, type Read, record, type Shape, text, words } from '#common/shape.ts'
import { sendSameRecord } from '#people/reader/same-record.ts'
import { postSponsored } from '#people/reader/sponsor.ts'
import { bodyOf, jsonPost, readerAnswer, refusalOf } from '#reader/answer.ts'
import { ClanLines, type ClanRole, ClanSummary, ClanView } from './clan.ts'

async function ask<Value>(
  path: string,
  shape: Shape<Value>,
  init: RequestInit = { cache: 'no-cache' },
): Promise<Value> {
  const answer = await readerAnswer(`/api/clans${path}`, init)
  if (!answer.ok) throw refusalOf(answer, `the network answered ${answer.status}`)
  return bodyOf(answer, shape)
}

const Standing = record({
  clan: orNull(record({ id: text })),
  /** Clans that have invited the player, and clans that the player has asked to join. */
  invited: listOf(ClanSummary),
  asked: listOf(ClanSummary),
})
export type ClanStanding = Read<typeof Standing>

export const fetchClans = async (): Promise<ClanSummary[]> =>
  (await ask('', record({ clans: listOf(ClanSummary) }))).clans
export const fetchClanOf = (address: string): Promise<ClanStanding> =>
  ask(`/of/${encodeURIComponent(address)}`, Standing)
export const fetchClan = (id: string): Promise<ClanView> => ask(`/${encodeURIComponent(id)}`, ClanView)

const TagCheck = record({ free: flag, why: maybe(words) })
export const checkClanTag = (tag: string): Promise<Read<typeof TagCheck>> =>
  ask(`/tag/${encodeURIComponent(tag)}`, TagCheck)

export interface ClanForm {
  name: string
  tag: string
  color: string
  /** Whether anyone can join; otherwise people have to ask. */
  open: boolean
  motto: string
}

/** What somebody does to a clan, as it is signed. */
export type ClanOperation =
  | ({ op: 'found' } & Omit<ClanForm, 'motto'> & { motto?: string })
  | ({ op: 'edit'; clan: string } & Omit<ClanForm, 'tag'> & { tag?: string })
  | { op: 'join' | 'leave' | 'disband'; clan: string }
  | { op: 'accept' | 'kick'; clan: string; who: string }
  | { op: 'role'; clan: string; who: string; role: ClanRole }

/** `sendSameRecord` remembers clan records by this object, so that a record that got no answer is not written twice. */
const writings = {}

/** Writes a record that the network pays for. Returns its txid. */
export async function postClanRecord(payload: ClanOperation): Promise<string> {
  const txid = await sendSameRecord(writings, payload, async () => {
    const fixed = { p: 'morvik-assert', type: 'clan', app: 'clans' }
    const signed = await window.quenrix.wallet.signRecord({ ...fixed, payload, t: unixNow() })
    return () => postSponsored('post', signed)
  })
  announce('quenrix:clans')
  return txid
}

const Talk = record({ lines: ClanLines })

async function talk(clan: string, signed: object) {
  return (await ask(`/${encodeURIComponent(clan)}/talk`, Talk, jsonPost(signed))).lines
}

/** What was said in a clan after the line with the id `after`; 0 for everything. */
export async function readClanTalk(clan: string, after: number) {
  const fields = { p: 'clan-talk', op: 'read', clan, after, t: unixNow() }
  return talk(clan, await window.quenrix.wallet.signRecord(fields))
}

const sayings = {}

/** Says something to a clan, and returns everything that was said there after the line with the id `after`. */
export const sayToClan = (clan: string, said: string, after: number) =>
  sendSameRecord(sayings, [clan, said], async () => {
    const fields = { p: 'clan-talk', op: 'say', clan, text: said, after, t: unixNow() }
    const signed = await window.quenrix.wallet.signRecord(fields)
    return () => talk(clan, signed)
  })
