// Brakewood in its states: ?at=thread|submit opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage, LANDSCAPE } from '../../../test/app-stage.tsx'
import CommunityBoard from './community-board.tsx'

/**
 * Makes an id from one hex digit, so that posts can refer to each other by that digit.
 */
const txid = (digit: string) => digit.repeat(64)
/**
 * Goes back one minute more than the full hours, so that the age does not sit right on the edge: 2
 * hours give 7,260 seconds.
 */
const hours = (count: number) => unixNow() - count * 3600 - 60
/**
 * The digit sets both the id and the age: '3' is about 6 hours old. `fields` comes last and can
 * replace a default, as the anonymous post does with `author_addr`.
 */
const post = (digit: string, board: string, body: string, author_name: string, likes: number, fields = {}) => ({
  txid: txid(digit),
  board,
  body,
  author_name,
  likes,
  dislikes: 3,
  ts: hours(Number(digit) * 2),
  replies: 48,
  author_addr: `1${author_name}`,
  ...fields,
})

const RADIO = post(
  '1',
  'FIX',
  'My grandfather’s radio spoke for the first time since 1987\n\nIt was one capacitor, the small one behind the dial. It said that rain is coming from the west.',
  'Kofi',
  217,
  { image: `b://${txid('a')}` },
)
const POSTS = [
  RADIO,
  post('2', 'FOOD', 'What do you put in the jar when you give a sourdough starter away?', 'Mira', 99),
  post('3', 'LAND', 'Lantern Week: who hangs which street', 'fernweh', 74, { image: `b://${txid('b')}` }),
  post('4', 'LAND', 'Unpopular: parcel 88 should stay a meadow', '', 41, { anon: true, author_addr: null }),
]
/**
 * Makes a reply in the radio's board. `reply_to` is the digit of the post or reply that it
 * answers.
 */
const says = (digit: string, reply_to: string, body: string, name: string, likes: number) =>
  post(digit, 'FIX', body, name, likes, { reply_to: txid(reply_to) })

/**
 * The replies branch on purpose: 5 and 9 answer the post, 6 and 8 answer 5, and 7 answers 6, which
 * makes three levels.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    '/api/boards': {
      boards: ['FG', 'B', 'OUT', 'ART', 'FIX', 'FOOD', 'LAND'].map((slug) => ({ slug, name: slug, description: '' })),
    },
    '/api/feed': { posts: POSTS },
    [`/api/post/${RADIO.txid}`]: {
      post: RADIO,
      replies: [
        says('5', '1', 'Told you it was the small one.', 'Ada', 64),
        says('6', '5', 'You did. I have framed the old one.', 'Kofi', 47),
        says('7', '6', 'Next to the first loaf, I hope.', 'Mira', 15),
        says('8', '5', 'Frame the radio, too.', 'Hugo', 12),
        says('9', '1', 'Did the rain come?', 'Sanna', 30),
      ],
    },
  },
  empty: { '/api/feed': { posts: [] } },
  ways: { thread: ['My grandfather'], submit: ['submit a post'] },
  picture: LANDSCAPE,
  app: () => <CommunityBoard walletName="Vyk" />,
}

export const Brakewood = () => <AppStage {...STAGE} />
