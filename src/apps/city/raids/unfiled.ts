// Raids that were fought and that the house has not answered for yet. Each is written down as it was signed before it leaves:
// whatever closes the app, the very same record is filed at its next start.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { RaidBody } from '../army/raid.ts'
import { isRecord } from '../saves/device/copy.ts'
import { fileRaid, type SignedRaid, signRaid } from '../saves/raids.ts'
import { noteFought } from './raids-out.ts'

interface Unfiled {
  /** The city that raided. */
  parcel: string
  ticket: string
  raid: SignedRaid
  at: number
}

const isUnfiled = (value: unknown): value is Unfiled =>
  isRecord(value) && typeof value.parcel === 'string' && typeof value.ticket === 'string' && isRecord(value.raid)

export const unfiledRaids = storedList('vivevizu.raids', isUnfiled)

async function file({ ticket, raid }: Unfiled): Promise<{ txid: string | null }> {
  const drop = () => unfiledRaids.drop((one) => one.ticket === ticket)
  try {
    const filed = await fileRaid(raid)
    drop()
    return filed
  } catch (error) {
    // It came too late, and no later try comes earlier.
    if (codeOf(error) === 'taken') drop()
    throw error
  }
}

const filing = new Map<string, Promise<{ txid: string | null }>>()

/** Files a fought raid. Whoever tries it again files the record of the first time. */
export function fileFoughtRaid(parcel: string, ticket: string, body: RaidBody): Promise<{ txid: string | null }> {
  const running = filing.get(ticket)
  if (running) return running
  const run = signAndFile(parcel, ticket, body).finally(() => filing.delete(ticket))
  filing.set(ticket, run)
  return run
}

async function signAndFile(parcel: string, ticket: string, body: RaidBody): Promise<{ txid: string | null }> {
  const known = unfiledRaids.all().find((one) => one.ticket === ticket)
  if (known) return file(known)
  const signed = { parcel, ticket, raid: await signRaid(ticket, body), at: now() }
  unfiledRaids.add(signed)
  noteFought(ticket)
  return file(signed)
}

/** So long what the house refuses is tried again; its list of raids tells what became of it. */
const TRIED_MS = 24 * 3_600_000

/** Files what a city fought when the app was open last. */
export async function fileLeftRaids(parcel: string): Promise<void> {
  unfiledRaids.drop(({ at }) => timeSince(at) > TRIED_MS)
  for (const one of unfiledRaids.all()) if (one.parcel === parcel) await file(one).catch(() => null)
}
