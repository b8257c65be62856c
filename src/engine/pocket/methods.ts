/*
 * Puts the functions of the posting pocket together as members of one class, each wrapped by
 * `method`.
 */
import { method } from '../methods.ts'
import { pocketLook } from './look.ts'
import { pocketMove } from './move.ts'
import { pocketPeek, pocketSats, pocketSource, postVoid, voidPocket } from './pocket.ts'

/** The posting pocket. */
export class PocketMethods {
  pocketLook = method(pocketLook)
  pocketMove = method(pocketMove)
  pocketPeek = method(pocketPeek)
  pocketSats = method(pocketSats)
  pocketSource = method(pocketSource)
  postVoid = method(postVoid)
  voidPocket = method(voidPocket)
}
