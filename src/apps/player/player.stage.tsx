// The player with ten songs queued: ?at=chain|device opens another list. ?show=PlayerEmpty has nothing queued.

import { playList } from '#ui/player/player.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { samplePiece, sampleState } from '../../../test/samples.ts'
import Player from './player.tsx'
import { TRACKS } from './tracks.ts'

/**
 * The repeated digit makes a full-length txid, so each song needs a different one.
 */
const song = (digit: string, name: string) =>
  samplePiece({ txid: digit.repeat(64), name, contentType: 'audio/mpeg', map: { name, artist: 'okta' } })
/**
 * Replaces only the `ordinals` of the sample state.
 */
const state = { ...sampleState(), ordinals: [song('a', 'Lanterns, second take'), song('b', 'Slow ferry')] }

const ways = { chain: ['On chain'], device: ['This device'] }

export const PlayerEmpty = () => (
  <AppStage answers={{}} ways={ways} facade={{ wallet: { state } }} app={() => <Player />} />
)

export function PlayerApp() {
  // Fills the shared queue before the player is drawn, starting at the third track so that two lie
  // behind it.
  playList(TRACKS, 2)
  return <PlayerEmpty />
}
