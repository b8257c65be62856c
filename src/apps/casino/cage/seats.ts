// Who holds the two seats that open the pot.
import type { PotStatus } from './pot.ts'

export type Seat = 1 | 2
const SEATS: readonly Seat[] = [1, 2]

/** The seats that an identity holds, according to the network. */
export const seatsHeld = (status: PotStatus | null, identity: string): readonly Seat[] =>
  status?.ready ? SEATS.filter((seat) => status.holders[seat - 1] === identity) : []

/** The seats that an identity holds and that have not signed the current release yet. */
export const seatsToSign = (status: PotStatus | null, identity: string): readonly Seat[] =>
  status?.plan ? seatsHeld(status, identity).filter((seat) => !status.plan?.signed.some((at) => at === seat - 1)) : []
