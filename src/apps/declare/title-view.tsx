// One title: who is winning, the leaderboard, and every claim to it.
import { counted } from '#common/texts/numbers.ts'
import { LineChart } from '#ui/charts/line-chart.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { factsLine, labelOf, readTitle, type TitlePage, type Trend, titleText } from './claims.ts'
import styles from './declare.module.css'
import type { Around } from './view.ts'
import { Who } from './who.tsx'

/**
 * Thirty seconds between two reads, so that the standings move on while the page stays open.
 */
const AGAIN_MS = 30_000

/**
 * Reads the title by its slug. The button at the foot waits for the data, because it passes the
 * title's text on to the form. A claim is opened together with the slug, which lets its back
 * button lead to this leaderboard.
 */
export function TitleView({ slug, around }: { slug: string; around: Around }) {
  const page = useRead(slug, readTitle, { every: AGAIN_MS })
  return (
    <>
      <Page>
        <ReadView read={page} empty="">
          {({ title, trend, leaderboard, claims }) => (
            <>
              <div className={styles.standing}>
                {trend && <Winning trend={trend} />}
                <Leaderboard rows={leaderboard} />
              </div>
              <Rows label="Claims">
                {claims.map(({ txid, claimant, backs, crushes, challenges, proofs }) => (
                  <Row
                    key={txid}
                    picture={<Who person={claimant} />}
                    title={`${labelOf(claimant)} says they are the best`}
                    line={factsLine([
                      `backed by ${backs}`,
                      `crushed by ${crushes}`,
                      counted(challenges.length, 'challenge'),
                      proofs.length > 0 && counted(proofs.length, 'proof'),
                    ])}
                    side={<Icon name="next" size={20} />}
                    onPress={() => around.go({ at: 'claim', txid, title, slug })}
                  />
                ))}
              </Rows>
            </>
          )}
        </ReadView>
      </Page>
      {page.data && (
        <Foot>
          <Button wide onClick={() => around.go({ at: 'declare', title: titleText(page.data.title) })}>
            Declare you are the best at this
          </Button>
        </Foot>
      )}
    </>
  )
}

/**
 * Draws support over time. With several people each line is that person's share in percent, from
 * `v`; with a single person a share would say little, so the chart shows the support itself, from
 * `s`.
 */
function Winning({ trend: { points, people } }: { trend: Trend }) {
  // A chart needs at least one point in time and one person; otherwise the note says that there is
  // nothing to draw.
  const isDrawn = points.length > 0 && people.length > 0
  const shared = people.length > 1
  const hint = shared
    ? "Each one's share of the support (votes for them, backings, less crushings) as it came in."
    : 'The support as it came in: votes, backings, less crushings.'
  // A person's index in `people` is also their index in each point's `v` and `s`, so the orders
  // must agree. If a point has no entry there, it counts as 0: for the second person, `[60, 40]`
  // gives 40 and `[100]` gives 0. The index is part of the line's key as well, so two people with
  // equal keys still get separate lines.
  return (
    <section className={styles.section}>
      <h2>Who is winning</h2>
      <p className={styles.note}>{isDrawn ? hint : 'No votes, backings or crushings yet, so nothing to draw.'}</p>
      {isDrawn && (
        <LineChart
          label="who has been winning, over time"
          times={points.map(({ t }) => t)}
          lines={people.map(({ who, key }, at) => ({
            key: `${key} ${at}`,
            name: labelOf(who),
            values: points.map(({ v, s }) => (shared ? v : s)[at] ?? 0),
          }))}
          grid={shared ? [0, 25, 50, 75, 100] : gridOf(points.map(({ s }) => s[0] ?? 0))}
          unit={shared ? '%' : ''}
        />
      )}
    </section>
  )
}

/**
 * Returns the values at which a chart of support gets grid lines: the lowest value (at most 0), the highest value (at
 * least 1), and the middle between them.
 */
export function gridOf(values: readonly number[]): number[] {
  // Starting from 0 keeps the zero line in the chart, and also gives a finite number for an empty
  // list, where `Math.min()` alone would be Infinity.
  const low = Math.min(0, ...values)
  const high = Math.max(1, ...values)
  // `[3, 8]` gives 0, 4 and 8, and `[-5, 3]` gives -5, -1 and 3. For an empty list the middle of 0
  // and 1 rounds up to 1, and the set drops the duplicate, which leaves 0 and 1.
  return [...new Set([low, Math.round((low + high) / 2), high])]
}

/**
 * Shows the rows in the order they come in. The rank is the key, so no two rows may share one. The
 * headings and the cells are written separately and must be kept in the same order; each
 * `data-name` repeats its column's heading.
 */
const Leaderboard = ({ rows }: { rows: TitlePage['leaderboard'] }) => (
  <section className={styles.section}>
    <h2 id="leaderboard">Leaderboard</h2>
    <table className={styles.ranks} aria-labelledby="leaderboard">
      <thead>
        <tr>
          {['#', 'who', 'won', 'lost', 'backed', 'crushed'].map((name) => (
            <th key={name} scope="col">
              {name}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(({ rank, who, wins, losses, backs, crushes, open }) => (
          <tr key={rank}>
            <td>{rank}</td>
            <th scope="row">
              <span>
                <Who person={who} size={32} />
                <span>
                  {labelOf(who)}
                  {open > 0 && <em className={styles.live}>{open} being voted on</em>}
                </span>
              </span>
            </th>
            <td data-name="won">{wins}</td>
            <td data-name="lost">{losses}</td>
            <td data-name="backed">{backs}</td>
            <td data-name="crushed">{crushes}</td>
          </tr>
        ))}
      </tbody>
    </table>
  </section>
)
