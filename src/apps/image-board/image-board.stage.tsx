// Hexrel in its states: ?at=board|thread|reply opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage, LANDSCAPE } from '../../../test/app-stage.tsx'
import ImageBoard from './image-board.tsx'

/**
 * Repeats one digit to the full 64 characters of a txid, so each sample is easy to recognise.
 */
const txid = (digit: string) => digit.repeat(64)
/**
 * The digit settles the identity, number and age together: "5" gives number 4825 and a time 4500
 * seconds ago. The extra fields are spread last, so they replace the defaults.
 */
const post = (digit: string, body: string, replies: number, fields = {}) => ({
  txid: txid(digit),
  board: 'OUT',
  body,
  replies,
  ts: unixNow() - Number(digit) * 900,
  board_no: 4820 + Number(digit),
  anon: true,
  author_addr: null,
  image: `b://${txid(digit)}`,
  geo: 'at',
  ...fields,
})
/**
 * None of these has a bump time, so they are sorted by their own time and the lowest digit comes
 * first.
 */
const POSTS = [
  post('1', 'Post the quietest place within a day’s walk. No names, no maps.', 41),
  post('2', '>be me\n>buy boat in summer\n>it is now winter', 118),
  post('3', 'Double rainbow. Horses did not care.', 7),
  post('4', 'Somebody sweeps this path every morning and nobody knows who', 23),
]
/**
 * Turns an anonymous sample into one by a named poster, without a picture or a country.
 */
const lena = { anon: false, author_name: 'Lena', handle: 'lena', author_addr: '17bPzM2cLqq', image: null, geo: null }

/**
 * The replies get new times, because by digit alone the sixth would be older than the fifth and
 * come before it. Their quotes match the numbers made above: 4821 is the first post and 4825 the
 * first reply. The texts under ways have to match what the pages show, since they name the path to
 * each state.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    '/api/boards': {
      boards: [
        ['FG', 'Founding ground'],
        ['OUT', 'Outside'],
        ['ART', 'Made by hand'],
        ['FOOD', 'What is for dinner'],
      ].map(([slug, name]) => ({ slug, name, description: 'Proof that you left the house.' })),
    },
    '/api/feed': { posts: POSTS },
    [`/api/post/${txid('1')}`]: {
      post: POSTS[0],
      replies: [
        post('5', '>>4821\n>no names\nFine. It has a lake, it has a ridge, and it has me at six.', 0, lena),
        post('6', '>>4825\nI think I have seen your tripod.', 0, { image: null }),
      ].map((reply, at) => ({ ...reply, reply_to: txid('1'), ts: unixNow() + at })),
    },
  },
  empty: { '/api/feed': { posts: [] } },
  ways: {
    board: ['Outside'],
    thread: ['Outside', 'Post the quietest'],
    reply: ['Outside', 'Post the quietest', '[Post a reply]'],
  },
  picture: LANDSCAPE,
  app: () => <ImageBoard walletName="Vyk" />,
}

export const Hexrel = () => <AppStage {...STAGE} />
