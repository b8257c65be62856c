/*
 * Lists what a computer needs to run a node and links to the page with the details. It is fixed
 * text, without state or props.
 */
import { hosts } from '#common/hosts.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './node.module.css'

/**
 * Each key is the bold start of a sentence and its value is the rest, so the value must begin with
 * its own space. The list follows the order written here, and the keys must differ because they
 * also identify the rows.
 */
const NEEDS = {
  'A computer': " on Windows 10 or 11, macOS 13 or newer, or 64-bit Linux. A phone can't run a node.",
  '4 GB of memory': ' or more, and the disk space you give the node: 1 GB is plenty today.',
  'A connection that stays on.': ' The node only reaches out, so there is nothing to open on your router.',
  'Plugged in and awake,': ' with Quenrix open (minimized is fine). On battery the node rests; asleep, it stops.',
}

export const NodeNeeds = () => (
  <section className={styles.section}>
    <h2>What you need</h2>
    <ul className={styles.needs}>
      {Object.entries(NEEDS).map(([lead, text]) => (
        <li key={lead}>
          <b>{lead}</b>
          {text}
        </li>
      ))}
    </ul>
    <p className={styles.hint}>
      No mining machine, no graphics card, no server.{' '}
      <button type="button" className={styles.link} onClick={() => openExternalUrl(`${hosts.productSite}nodes`)}>
        Everything about running a node
      </button>
    </p>
  </section>
)
