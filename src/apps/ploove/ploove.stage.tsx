// Tazzlevid in its states: ?at=watch|upload|yours opens another page.
import { unixNow } from '#common/clock.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { sampleState } from '../../../test/samples.ts'
import Ploove from './ploove.tsx'

/**
 * Repeats one digit to the 64 characters of a transaction id, so different digits give different
 * posts.
 */
const txid = (digit: string) => digit.repeat(64)
/**
 * The digit also sets the age, in steps of ten hours: '2' is 72,000 seconds ago, so higher digits
 * are older. It must be a decimal digit, or the time is not a number. `fields` comes last so that
 * it can replace any value above it.
 */
const post = (digit: string, body: string, author_name: string, fields = {}) => ({
  txid: txid(digit),
  body,
  author_name,
  author_addr: `1${author_name}`,
  app: 'ploove',
  image: `${txid(digit)}_0`,
  ts: unixNow() - Number(digit) * 36_000,
  likes: 12,
  replies: 0,
  ...fields,
})
const FIRST = post('1', 'Elephants at the last light\n\nWe waited four evenings for them.', 'Juno', { replies: 2 })
/**
 * Replies point to the first post and carry no image, so they name no video of their own.
 */
const said = (digit: string, body: string, name: string) =>
  post(digit, body, name, { reply_to: FIRST.txid, image: null, likes: 0 })

/**
 * The listing shows the same image as the first post, which is how `readOffer` finds the offer for
 * that video.
 */
export const Tazzlevid = () => (
  <AppStage
    answers={{
      '/api/feed': {
        posts: [
          FIRST,
          post('2', 'Gold at district 11, the whole run', 'okta'),
          post('3', 'Six hours of northern light in four minutes', 'fernweh'),
          post('4', 'The maze, block 41, in one life', 'lio', { replies: 1 }),
        ],
      },
      [`/api/post/${FIRST.txid}`]: {
        post: FIRST,
        replies: [said('5', 'Which lens? The haze is unreal.', 'Tomás'), said('6', 'They came back today.', 'Mira')],
      },
      '/api/market/listings': {
        listings: [{ outpoint: `${txid('7')}_0`, price: 48_000_000, kind: 'piece', piece: { image: FIRST.image } }],
      },
    }}
    facade={{ wallet: { state: sampleState() } }}
    empty={{ '/api/feed': { posts: [] } }}
    ways={{ watch: ['Elephants'], upload: ['Upload'], yours: ['Yours'] }}
    picture="/network/services/reader/apps/feed/clips/last-light.webm"
    app={() => <Ploove walletName="Vyk" />}
  />
)
