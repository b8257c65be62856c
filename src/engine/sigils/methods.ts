/*
 * Turns the Sigil functions into methods of the wallet, so that callers leave out the wallet
 * argument. The functions also reach each other this way: `sendSigil` calls `wallet.sigilOpening`
 * and `wallet.takeSigilOutput`, so renaming a field here breaks them too.
 */
import { method } from '../methods.ts'
import { sigilDetails } from './details.ts'
import { identifySigils } from './identify.ts'
import { sigilOpening } from './opening.ts'
import {
  heldSigils,
  holderOf,
  holdsKeyFor,
  proveAddress,
  sigilOwnerPublicKey,
  signMessageAsSigilOwner,
} from './owner-keys.ts'
import { sendSigil } from './send.ts'
import { takeSigilOutput } from './take.ts'

/** Sigils, and signing as their owner. */
export class SigilMethods {
  heldSigils = method(heldSigils)
  holderOf = method(holderOf)
  holdsKeyFor = method(holdsKeyFor)
  identifySigils = method(identifySigils)
  proveAddress = method(proveAddress)
  sendSigil = method(sendSigil)
  sigilDetails = method(sigilDetails)
  sigilOpening = method(sigilOpening)
  sigilOwnerPublicKey = method(sigilOwnerPublicKey)
  signMessageAsSigilOwner = method(signMessageAsSigilOwner)
  takeSigilOutput = method(takeSigilOutput)
}
