// What the network's own people have said in its open rooms, so that nobody enters a silent chat.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { toHex } from '#common/bytes.ts'
import { newId } from '#common/random.ts'
import { neighbourKey } from '../neighbours.ts'
import { storeMessage } from '../services/reader/chat/messages.ts'
import { EVERYBODY } from '../services/reader/chat/rooms.ts'
import type { World } from '../world.ts'
import { ago, type Name } from './people.ts'

/** By room, the oldest first. */
const TALK: Readonly<Record<string, readonly (readonly [by: Name, hoursAgo: number, text: string])[]>> = {
  [EVERYBODY]: [
    ['Kofi', 9.2, 'Morning. Or whatever it is where you are.'],
    ['Ines', 9.1, 'It is tea.'],
    ['Juno', 7.5, 'Walked to district 412 and back. My legs say hello.'],
    ['Wanja', 7.4, 'Did you see the frozen falls?'],
    ['Juno', 7.3, 'I saw the sign for them. Then I saw the weather.'],
    ['Emil', 4.1, 'Who has sold me a mug on the market? It is lopsided, and I love it.'],
    ['Ines', 4, 'Guilty.'],
    ['Oda', 2.6, 'Somebody in the casino plays the piano very badly tonight.'],
    ['Sanna', 2.5, 'That is the janitor. He is practising.'],
    ['Kofi', 1.2, 'If you are new here: take the Ravid, go up, and look at it from above.'],
  ],
  'b:WALKS': [
    ['Wanja', 30, 'The north path is open again. Bring a stick, the bridge has opinions.'],
    ['Sanna', 28, 'How long is it?'],
    ['Wanja', 27.9, 'Two sandwiches.'],
    ['Juno', 6, 'Frost on the reeds this morning. Go before nine.'],
  ],
  'b:MADE': [
    ['Oda', 52, 'Does anybody know how to get glue off a cat?'],
    ['Ines', 51.9, 'Patience. And fish.'],
    ['Emil', 12, 'First spoon I have carved that is recognisable as a spoon.'],
    ['Ines', 11.8, 'Show it. No, really, show it.'],
  ],
}

/**
 * The order of the table is the order of storing, and the times are set only afterwards, so a line
 * that stands too early in its room would also be stored too early, whatever its hours say.
 */
export function holdTalk(world: World): void {
  for (const [room, lines] of Object.entries(TALK))
    for (const [by, hoursAgo, body] of lines) {
      // The key comes from the name alone, through the same function that signs the records on
      // chain, so a speaker has one address in the chat and on the square. A changed spelling
      // would make another person.
      const key = publicKeyOf(neighbourKey(by))
      const said = { caller: addressOf(key), pub: toHex(key), body: {}, record: { body, enc: '', sig: newId() } }
      // storeMessage returns the message that it stored, and its time is replaced here. Hours may
      // be fractions: 9.2 and 9.1 put an answer six minutes after its question.
      storeMessage(world, room, said).ts = ago(hoursAgo)
    }
}
