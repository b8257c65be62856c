import { Component, type ReactNode, Suspense } from 'react'
import { messageOf, NOT_LOADED, plainErrorText } from '#common/errors.ts'
import { Button } from '../controls/button.tsx'
import { dropDrafts } from '../controls/draft.ts'
import { Spinner } from '../spinner.tsx'
import styles from './app-error-boundary.module.css'
import { askAgain, WhileLoading } from './lazy-screen.ts'
import { isServed, isUpdated, startAgain } from './start-again.ts'

interface Props {
  /** The screen's name in messages. */
  name: string
  /** Shows nothing while the screen's code is loading. */
  quiet?: boolean
  /**
   * For a screen that the user did not ask for. If it fails, nothing is shown, and it is tried again once the device is
   * back online.
   */
  unasked?: boolean
  children: ReactNode
}

interface State {
  failure: string | null
  /** Whether only loading the whole page again helps. */
  isStuck: boolean
  /** Whether the screen did not load because a newer version of Quenrix has replaced this one. */
  isOld: boolean
}

const FINE: State = { failure: null, isStuck: false, isOld: false }

/** Keeps the rest of the page working if a screen crashes, and shows that a screen is still loading. */
export class AppErrorBoundary extends Component<Props, State> {
  override state = FINE
  private hasTriedAgain = false

  static getDerivedStateFromError(error: unknown) {
    return { failure: messageOf(error) }
  }

  override componentDidCatch(error: unknown) {
    console.error(`[${this.props.name}]`, error)
    window.reportToLog?.(`app crashed: ${this.props.name}`, messageOf(error))
    void this.findCause(plainErrorText(messageOf(error)))
  }

  private async findCause(failure: string) {
    const isOld = failure.includes(NOT_LOADED) && (await isUpdated())
    // If the server has the page but trying again didn't help, only loading the page again may help: until then,
    // Firefox and Safari remember that a file did not load.
    const isStuck = isOld || (this.hasTriedAgain && (await isServed()))
    this.setState({ isOld, isStuck })
  }

  override componentDidMount() {
    if (this.props.unasked) addEventListener('online', this.tryAgain)
  }

  /** If the screen failed to load, lets it try again the next time that the user opens it. */
  override componentWillUnmount() {
    removeEventListener('online', this.tryAgain)
    if (this.state.failure !== null) askAgain()
  }

  private tryAgain = () => {
    if (this.state.failure === null) return
    this.hasTriedAgain = true
    askAgain()
    this.setState(FINE)
  }

  /**
   * Locks the wallet first, because that saves its latest changes. If the screen did load, it may have crashed on
   * something that the user was writing, so that goes.
   */
  private startAgain = async () => {
    if (!plainErrorText(this.state.failure ?? '').includes(NOT_LOADED)) await dropDrafts()
    await window.quenrix.vault.lock()
    await startAgain()
  }

  override render() {
    const { name, quiet, unasked, children } = this.props
    const { failure, isStuck, isOld } = this.state
    if (failure === null) {
      const opening = quiet ? null : <Opening />
      return (
        <WhileLoading value={opening}>
          <Suspense fallback={opening}>{children}</Suspense>
        </WhileLoading>
      )
    }
    if (unasked) return null
    return (
      <div role="alert" className={styles.crashed}>
        <b>{isOld ? 'Quenrix was updated.' : `${name} hit a problem.`}</b>
        {isOld ? <p>Start it again to open this part.</p> : <code>{plainErrorText(failure)}</code>}
        {isStuck ? (
          <Button onClick={this.startAgain}>Lock and start Quenrix again</Button>
        ) : (
          <Button onClick={this.tryAgain}>Try again</Button>
        )}
      </div>
    )
  }
}

const Opening = () => (
  <div className={styles.opening}>
    <Spinner label="Opening…" />
  </div>
)
