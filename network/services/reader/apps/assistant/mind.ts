// The assistant's mind. Founders can change it, and every version is on the chain.
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_KEY } from '../../house.ts'

const FIRST = {
  core: 'You are Oramel. You answer people of the network: plainly, briefly, and from what the pages say.',
  voice: 'Warm and dry. Never more than one joke.',
  rules: 'Name the page that a fact comes from. Say so when you do not know.',
  temperature: 0.7,
  maxTokens: 1024,
  k: 4,
}
export type Fields = typeof FIRST

export interface Mind {
  fields: Fields
  /** The newest first. */
  versions: { v: number; t: number; why: string; txid: string; fields: Fields }[]
  /** What people taught it. Founders decide on `waiting` lessons; `open` ones hold until a founder takes them back. */
  waiting: Taught[]
  open: Taught[]
}

interface Taught {
  id: number
  q: string
  a: string
  made: number
}

export const LIMITS = { core: 4000, voice: 1000, rules: 4000 }
export const DEFAULTS = { core: FIRST.core, voice: FIRST.voice, rules: FIRST.rules }

export const newMind = (): Mind => ({
  fields: FIRST,
  versions: [],
  waiting: [
    { id: 1, q: 'When does the ferry leave?', a: 'At seven, and whenever it is full.', made: unixNow() - 7200 },
  ],
  open: [{ id: 2, q: 'Who keeps the lantern?', a: 'Whoever was last home.', made: unixNow() - 200_000 }],
})

/** Writes a new version of the mind on the chain; returns its number. */
export async function writeVersion(
  { main }: World,
  mind: Mind,
  changes: Partial<Fields>,
  why: string,
): Promise<number> {
  const fields = { ...mind.fields, ...changes }
  const v = (mind.versions[0]?.v ?? 0) + 1
  const record = await signRecord(signerOf(HOUSE_KEY), { p: 'morvik-mind', v, ...fields, t: unixNow() })
  const { txid } = main.pay([{ script: fromHex(recordScript(record.p, record)), satoshis: 0 }])
  mind.fields = fields
  mind.versions.unshift({ v, t: unixNow(), why, txid, fields })
  return v
}
