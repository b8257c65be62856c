// Posts on .void boards: sealed texts at an address that is made from the board's name.
import { Failure } from '#common/errors.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { taggedScript } from '../scripts/records/write.ts'
import { markAt, meetingPoint } from './key-of-text.ts'

/** Never change this label: the addresses of all boards are made with it. */
const BOARD_LABEL = 'void board:'

export const voidBoardAddress = (board: string): string => meetingPoint(BOARD_LABEL, board)

/** The outputs that put a sealed text (URL-safe Base64) on a board. */
export function voidPostOutputs(board: string, sealed: string): ScriptOutput[] {
  if (!/^[\w-]{24,1600}$/.test(sealed)) throw new Failure('invalid', 'A post is a small sealed message.')
  return [markAt(voidBoardAddress(board)), { lockingScript: taggedScript('void-post', sealed), satoshis: 0 }]
}
