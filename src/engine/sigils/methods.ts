import { method } from '../methods.ts'
import { sigilOpening } from './opening.ts'
import {
  heldSigils,
  holderOf,
  holdsKeyFor,
  proveAddress,
  sigilOwnerPublicKey,
  signMessageAsSigilOwner,
} from './owner-keys.ts'

/** Sigils, and signing as their owner. */
export class SigilMethods {
  heldSigils = method(heldSigils)
  holderOf = method(holderOf)
  holdsKeyFor = method(holdsKeyFor)
  proveAddress = method(proveAddress)
  sigilOpening = method(sigilOpening)
  sigilOwnerPublicKey = method(sigilOwnerPublicKey)
  signMessageAsSigilOwner = method(signMessageAsSigilOwner)
}
