/*
 * Shows the start page of the image board: the boards to enter, and below them the threads of all
 * boards sorted by their latest activity. The boards are read by the parent and handed in, while
 * the threads are read here. The two can fail separately, so a failed list of boards is left out
 * and its retry is tied to the button of the threads. Choosing something only calls back to the
 * parent, which decides what is shown next.
 */
import { type Board, type FeedPost, readFeed } from '#people/feed/feed.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { type Read, useRead } from '#ui/use-read.ts'
import { Banner } from './banner.tsx'
import styles from './image-board.module.css'
import { APP, byBump } from './posts.ts'
import { Catalog } from './thread/catalog.tsx'

/**
 * openThread takes a board as well as a txid, because the threads here come from different boards
 * and the parent has to set both. An empty slug given to buy opens the purchase with no board
 * chosen.
 */
interface HomeProps {
  boards: Read<Board[]>
  openBoard: (slug: string) => void
  openThread: (txid: string, board: string) => void
  buy: (slug: string) => void
  settings: () => void
}

/** Every board, and what people are talking about on all of them. */
export function Home({ boards, openBoard, openThread, buy, settings }: HomeProps) {
  // Null in place of a slug asks for the posts of all boards.
  const bumping = useRead('all', async () => byBump(await readFeed(null, 80, APP)))
  /** Reads the threads again, and the boards, too, if they could not be read. One button serves for both. */
  const again = () => {
    bumping.again()
    if (boards.state === 'failed') boards.again()
  }
  return (
    <>
      <Banner />
      <p className={styles.sub}>the imageboard, on chain</p>
      <AdSlot slot="chan-top" />
      {boards.state !== 'failed' && (
        <ReadView read={boards} shape="rows" loading="Reading the boards…" empty="There are no boards yet.">
          {(listed) => (
            <Rows label="Boards">
              {listed.map(({ slug, name, owner }) => (
                <Row
                  key={slug}
                  title={`/${slug.toLowerCase()}/`}
                  line={name}
                  side={owner ? 'owned' : 'for sale'}
                  onPress={() => openBoard(slug)}
                />
              ))}
            </Rows>
          )}
        </ReadView>
      )}
      <nav className={styles.links}>
        <button type="button" onClick={() => buy('')}>
          [buy a board]
        </button>
        <button type="button" onClick={settings}>
          [settings]
        </button>
      </nav>
      <h2 className={styles.heading}>Bumping everywhere</h2>
      <ReadView<FeedPost[]> read={{ ...bumping, again }} loading="Loading…" empty="Nothing has been posted yet.">
        {(posts) => <Catalog posts={posts} open={(post) => openThread(post.txid, post.board ?? 'B')} />}
      </ReadView>
    </>
  )
}
