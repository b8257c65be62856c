// What the network's own people post on the image board and the community boards.
import { readFile } from 'node:fs/promises'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { storeFile } from '../assets.ts'
import { neighbourKey, writeRecord, writeTogether } from '../neighbours.ts'
import { newServer } from '../services/reader/chat/desk.ts'
import type { World } from '../world.ts'
import { ago, type Name } from './people.ts'

/**
 * Resolved from this module, not from the working directory, so the pictures are found wherever
 * the process was started. The slash at the end matters: without it, a file name would replace the
 * folder's name instead of being looked up inside it.
 */
const LANDS = new URL('../../public/land/', import.meta.url)

interface Said {
  by: Name
  /**
   * Goes through ago into the record's t. An answer needs a smaller number than its post, since
   * nothing here checks that it comes later.
   */
  hoursAgo: number
  text: string
  /** HELLO when missing. */
  board?: string
  /** A landscape's file, without ".jpg". */
  land?: string
  liked?: readonly Name[]
  /**
   * Each one replies to the post, not to the answer before it, and they are written in the order
   * of this list.
   */
  answers?: readonly (readonly [by: Name, hoursAgo: number, text: string])[]
}

/** The boards besides HELLO, which is everybody's: who bought each one, and what for. */
const BOARDS: Readonly<Record<string, { owner: Name; name: string; description: string }>> = {
  WALKS: { owner: 'Wanja', name: 'Out of doors', description: 'Paths, weather, and what somebody saw from there' },
  MADE: { owner: 'Ines', name: 'Made by hand', description: 'Show it, crooked or not' },
}

/** By the app in which they were written. */
const POSTS: Readonly<Record<string, readonly Said[]>> = {
  hexrel: [
    {
      by: 'Juno',
      hoursAgo: 96,
      board: 'WALKS',
      land: 'highland-wetland',
      liked: ['Wanja', 'Kofi'],
      text: 'Turn left at the third puddle. You cannot miss it. I missed it twice.',
      answers: [['Wanja', 90, 'The third puddle is a lake now. Bring a friend with a boat.']],
    },
    {
      by: 'Sanna',
      hoursAgo: 77,
      board: 'WALKS',
      land: 'dune-sea',
      text: 'My own footprints from the morning. By noon they were somebody else’s.',
      answers: [['Juno', 76, 'And now the wind has them.']],
    },
    {
      by: 'Oda',
      hoursAgo: 50,
      land: 'bog',
      liked: ['Emil'],
      text: 'Post the view from where you are standing.',
      answers: [
        ['Emil', 49, 'A loading bay. Two gulls. One of them owns the place.'],
        ['Wanja', 31, 'Snow up to the second step, and rising.'],
      ],
    },
    {
      by: 'Kofi',
      hoursAgo: 22,
      land: 'pack-ice',
      liked: ['Sanna'],
      text: 'The harbour master says it is closed. The seals say it is open.',
      answers: [['Emil', 21, 'I trust the seals.']],
    },
    {
      by: 'Wanja',
      hoursAgo: 14,
      board: 'WALKS',
      land: 'cloud-forest',
      text: 'I waited two hours for the view. This is the view.',
      answers: [
        ['Oda', 13, 'I like it. Leave it as it is.'],
        ['Sanna', 12, 'Ten out of ten clouds.'],
      ],
    },
    {
      by: 'Kofi',
      hoursAgo: 9,
      land: 'mangrove',
      text: 'Low tide at six. Who else gets up for this?',
      answers: [['Sanna', 8, 'I do, and I regret it until about seven.']],
    },
    {
      by: 'Wanja',
      hoursAgo: 3,
      land: 'alpine-taiga',
      text: 'Found the ridge from the old map. It is real.',
      liked: ['Kofi', 'Juno', 'Oda'],
    },
  ],
  snivvit: [
    {
      by: 'Oda',
      hoursAgo: 92,
      board: 'MADE',
      liked: ['Ines', 'Wanja'],
      text: 'Finished the bookshelf. It leans like I do.\n\nThe books hold it up. I think that was always their job.',
      answers: [['Emil', 91, 'Put the heavy ones on the left, and never read them.']],
    },
    {
      by: 'Emil',
      hoursAgo: 70,
      liked: ['Ines', 'Juno'],
      text: 'What do you keep in your first hundred sats?\n\nMine are still at the first address I ever made. I look at them sometimes.',
      answers: [
        ['Ines', 69, 'Spent on a mug. The mug broke. No regrets.'],
        ['Sanna', 44, 'A typo. I inscribed a typo, and it will be there when I am not.'],
      ],
    },
    {
      by: 'Ines',
      hoursAgo: 26,
      land: 'wetland',
      liked: ['Emil', 'Kofi', 'Wanja', 'Oda'],
      text: 'The kiln is warm until Sunday\n\nIf you are near the harbour and have something to fire, bring it.',
      answers: [['Oda', 25, 'Two bowls and a whistle. Saturday?']],
    },
    {
      by: 'Kofi',
      hoursAgo: 18,
      liked: ['Juno', 'Emil', 'Wanja'],
      text: 'How do you keep your twelve words?\n\nMine are on steel, in a place that only my sister and a very quiet goat know.',
      answers: [
        ['Wanja', 17, 'On paper, twice, in two houses. The goat is better.'],
        ['Sanna', 16, 'Not in the phone. Everything else can be discussed.'],
      ],
    },
    {
      by: 'Ines',
      hoursAgo: 11,
      board: 'MADE',
      land: 'seabed',
      liked: ['Kofi'],
      text: 'Trying to mix exactly this green\n\nSix bowls so far. Five of them are soup.',
      answers: [['Oda', 10, 'I would eat from all six.']],
    },
    {
      by: 'Juno',
      hoursAgo: 5,
      liked: ['Sanna'],
      text: 'Which walk through the districts is the most beautiful?\n\nI start at Genesis and keep to the water.',
    },
  ],
}

export async function writePosts(world: World): Promise<void> {
  // The boards go straight into the chat's map of servers, before the posts that name them. The
  // rest pattern takes owner out, because newServer gets it as an address: the neighbour's key
  // gives the public key, and that gives the address.
  for (const [slug, { owner, ...board }] of Object.entries(BOARDS))
    world.reader.chat.servers.set(
      slug,
      newServer({ slug, ...board, owner: addressOf(publicKeyOf(neighbourKey(owner))) }),
    )
  // One post after the other, each with its likes and answers before the next begins. A post
  // without a board goes to HELLO, which BOARDS leaves out.
  for (const [app, posts] of Object.entries(POSTS))
    for (const { by, hoursAgo, text, board = 'HELLO', land, liked = [], answers = [] } of posts) {
      const img = land && `b://${storeFile(world.main, 'image/jpeg', await readFile(new URL(`${land}.jpg`, LANDS)))}`
      // Shared by the post and its answers, so that an answer stands on the same board and in the
      // same app as what it replies to.
      const around = { p: 'morvik-post', app, board }
      // Has to be awaited before the rest: the value it gives is what the likes name as post and
      // the answers as reply. Spreading an undefined img adds no key, so a post without a picture
      // has no img at all.
      const post = await writeRecord(world, neighbourKey(by), {
        ...around,
        b: text,
        t: ago(hoursAgo),
        ...(img && { img }),
      })
      const like = { p: 'morvik-reaction', post, kind: 'like', app }
      // One record body serves all the fans, and only the key differs. The four likes of the post
      // about the kiln go to writeTogether in a single call; posts that nobody liked skip it.
      if (liked.length > 0)
        await writeTogether(
          world,
          liked.map((fan) => [neighbourKey(fan), like]),
        )
      // For Wanja's view of the clouds, posted 14 hours ago, this writes Oda's answer at 13 hours
      // and Sanna's at 12, both with that post as their reply.
      for (const [who, hours, b] of answers)
        await writeRecord(world, neighbourKey(who), { ...around, b, reply: post, t: ago(hours) })
    }
}
