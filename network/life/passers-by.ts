// What goes on while somebody looks: the network's own people post, answer, like and click, so that the city and the
// newest records show that the network is alive.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { neighbourKey, writeRecord } from '../neighbours.ts'
import type { World } from '../world.ts'
import { NAMES } from './people.ts'

/** Remarks, each with an answer. They last for an hour, and then start again. */
const SAID = `
The lamps on the long pier are on again.|And the moths have noticed.
First ferry left two minutes early. Nobody minded.|I minded. I was on the quay.
Somebody left a blue scarf at the bakery.|Mine. It is on holiday. Please feed it.
The tide was higher than the chart said.|The chart is from a smaller moon.
Three herons on the breakwater this morning.|A meeting. I was not invited, either.
The clock at the market is slow, not you.|Thank you. I needed that.
New rope for the bell. It sounds the same.|But it feels taller.
The kettle at the harbour office works again.|That is the only office I believe in.
Snow on the north hill, none down here.|It is thinking about it.
Who painted the bench green? It looks good.|It was green wood and a long summer.
The library keeps its stove lit until nine.|Then I read slowly until nine.
Fresh bread by six, as long as it lasts.|It lasted until six past six.
I tried to count the steps to the lighthouse.|And?
There is a cat on the ticket machine.|Then it is free today.
The fog came in, looked around, and left.|It does that to the whole coast.
My umbrella has learned to fly.|They all do, in November.
I found a coin from 1911 under the floor.|Put it back. The house is used to it.
The piano tuner was here. He looked worried.|He always looks like E flat.
I planted garlic. It looks like nothing at all.|That is what garlic looks like until June.
The post came on a Sunday.|Then it was not the post.
Somebody has swept the snow off all the boats.|Not mine. Mine is under there somewhere.
I can see the other shore today.|Wave. They are always waving.
Whose dog sits in front of the chemist?|Nobody’s. He works there.
The new map has a lake that I have never seen.|It is a coffee stain. A good one, though.
I have baked for ten and we are two.|We are three. Give me a minute.
The wind took my hat to the next village.|It is on our statue. It suits him.
They are playing chess outside again, in gloves.|The bishop was lost in the snow.
The bus driver said good morning to everybody by name.|He called me Friday.
A seal on the slipway, and in no hurry.|He pays more harbour dues than I do.
My grandmother’s radio still finds a station.|Ask it for the weather. It is honest.
The baker has a new sign and the old prices.|Say it quietly.
I walked backwards for a while. The hill is shorter.|And the surprise is longer.
Two moons tonight, one of them in a puddle.|I took the one in the puddle.
The ferry has a new horn. It is in love with itself.|So are the cows, since this morning.
Somebody fixed the gate that never closed.|Now we are all outside.
The school has built a boat. It floats on one side.|Half a boat is a start.
I have started the book from the end.|Do not tell me how it begins.
Potatoes in the north field, frost by Thursday.|I will bring the old blankets.
The stars are very close tonight.|Careful with the ladder.
My neighbour plays the trumpet better now.|He has moved.
The ice on the pond carries a goose.|Let me know when it carries two.
Lost: one glove, left, brown, friendly.|Found: one glove, right. They should meet.
The tower clock struck thirteen.|It has been a long day for everybody.
The fishermen say tomorrow. They have said it since Monday.|They are right every day.
Somebody has knitted a jacket for the anchor.|It was cold to look at.
The last apple fell today. I heard it.|I was standing under it.
The mill turns without wind.|Do not tell the wind.
I have mended the net, and caught my own sleeve.|A fine catch for the season.
The choir sang so softly that the snow stopped.|That was the interval.
There is light in the old customs house.|Somebody is declaring something.
`
  .trim()
  .split('\n')
  .map((line) => line.split('|'))

/** "gm" is clicked twice as often as the others, so that their race has a leader. */
const CLICKED = ['gm', 'hello', 'gm', 'low tide', 'frogs']

/**
 * Does one thing at each step, without end: somebody says something, others like it and answer, and a word is clicked.
 * Two records of the same kind never follow each other.
 */
export async function* passersBy(world: World): AsyncGenerator<void, never> {
  for (let round = 0; ; round++) {
    const [remark, answer] = SAID[round % SAID.length] ?? []
    const write = (at: number, record: { p: string; [field: string]: unknown }) =>
      writeRecord(world, neighbourKey(NAMES[(round + at) % NAMES.length] ?? ''), record)
    const post = await write(0, { p: 'morvik-post', b: remark })
    yield
    await write(1, { p: 'morvik-reaction', post, kind: 'like' })
    yield
    await write(2, { p: 'morvik-post', b: answer, reply: post })
    yield
    await write(3, { p: 'morvik-reaction', post, kind: 'like' })
    yield
    // Nobody signs a click, so this one is not signed, either.
    const click = { p: 'morvik-blast', app: 'clicker', m: CLICKED[round % CLICKED.length], i: round + 1, t: unixNow() }
    world.main.pay([{ script: fromHex(recordScript(click.p, click)), satoshis: 0 }])
    yield
  }
}
