// The hunt's dialog for somebody who may hide prizes.
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { HuntPanel } from './hunt-panel.tsx'

/**
 * Has two open prizes and one find with a full finder, so both sections of the board are drawn.
 */
const BOARD = {
  open: [
    { id: '1', clue: 'Where the sand is warm and nobody looks.', where: 'somewhere in the Ravid' },
    { id: '2', clue: 'Not far from the beginning of everything.', where: 'in a hall of rur Idezo' },
  ],
  found: [{ id: '3', clue: 'Behind the third torch.', finder: { name: 'Mira', number: 12 }, foundAt: 1_772_700_000 }],
}

export function Hunt() {
  const { identityAddress, signRecord, address } = person('ann')
  fakeFacade({ wallet: { identityAddress, signRecord } })
  // The session is answered first, since `mayHide` asks through it. `can: true` together with a
  // room name brings up the form; every other address gets the board.
  answerRequests(async (url) => {
    if (url.includes('/api/session')) return Response.json({ token: 'token', addr: address })
    return Response.json(url.includes('can-hide') ? { can: true } : BOARD)
  })
  return <HuntPanel place="oasis" where={() => ({ x: 0, y: 0, z: 0 })} onClose={() => {}} />
}
