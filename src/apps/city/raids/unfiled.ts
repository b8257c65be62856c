// Fought raids that the network has not confirmed yet. A raid is stored before it is signed, and the signed record
// before it is sent. So even if the app closes or the wallet locks, the raid is filed later, and only once.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { RaidBody } from '../army/raid.ts'
import { isRecord } from '../saves/device/copy.ts'
import { fileRaid, type SignedRaid, signRaid } from '../saves/raids.ts'
import { noteFought } from './raids-out.ts'

interface Note {
  /** The city that raided. */
  parcel: string
  ticket: string
  at: number
}
/**
 * Either a signed record (`raid`) or, because a locked wallet can't sign, a raid that still has to be signed
 * (`fought`).
 */
type Unfiled = Note & ({ fought: RaidBody } | { raid: SignedRaid })

const isUnfiled = (value: unknown): value is Unfiled =>
  isRecord(value) &&
  typeof value.parcel === 'string' &&
  typeof value.ticket === 'string' &&
  (isRecord(value.raid) || isRecord(value.fought))

export const unfiledRaids = storedList('vivevizu.raids', isUnfiled)

async function signed(unfiled: Unfiled): Promise<SignedRaid> {
  if ('raid' in unfiled) return unfiled.raid
  const { parcel, ticket, at, fought } = unfiled
  const raid = await signRaid(ticket, fought)
  unfiledRaids.replace((one) => one.ticket === ticket, { parcel, ticket, at, raid })
  return raid
}

async function file(unfiled: Unfiled): Promise<{ txid: string | null }> {
  const drop = () => unfiledRaids.drop(({ ticket }) => ticket === unfiled.ticket)
  const raid = await signed(unfiled)
  try {
    const filed = await fileRaid(raid)
    drop()
    return filed
  } catch (error) {
    // The raid came too late, so there is no use in trying again.
    if (codeOf(error) === 'taken') drop()
    throw error
  }
}

const filing = new Map<string, Promise<{ txid: string | null }>>()

/** Files a fought raid. If that fails, call this again: it does not file a second record. */
export function fileFoughtRaid(parcel: string, ticket: string, fought: RaidBody): Promise<{ txid: string | null }> {
  const running = filing.get(ticket)
  if (running) return running
  const run = file(noted(parcel, ticket, fought)).finally(() => filing.delete(ticket))
  filing.set(ticket, run)
  return run
}

function noted(parcel: string, ticket: string, fought: RaidBody): Unfiled {
  const known = unfiledRaids.all().find((one) => one.ticket === ticket)
  if (known) return known
  const unfiled = { parcel, ticket, at: now(), fought }
  unfiledRaids.add(unfiled)
  noteFought(ticket)
  return unfiled
}

/** How long to go on trying to file a raid. After that, the network's list of raids says what became of it. */
const TRIED_MS = 24 * 3_600_000

/** Tries again to file a city's fought raids. */
export async function fileLeftRaids(parcel: string): Promise<void> {
  unfiledRaids.drop(({ at }) => timeSince(at) > TRIED_MS)
  for (const one of unfiledRaids.all()) if (one.parcel === parcel) await file(one).catch(() => null)
}
