import { Component, type ReactNode, Suspense } from 'react'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { Button } from '../controls/button.tsx'
import { Spinner } from '../spinner.tsx'
import styles from './app-error-boundary.module.css'
import { askAgain, WhileLoading } from './lazy-screen.ts'
import { isServed, startAgain } from './start-again.ts'

interface Props {
  /** The screen's name in messages. */
  name: string
  /** Shows nothing while the screen's code is on its way. */
  quiet?: boolean
  /** Nobody asked for the screen: nobody misses it, either, and it comes by itself once there is a connection. */
  unasked?: boolean
  children: ReactNode
}

/** Keeps a screen that crashes away from the rest of the page, and waits for one that is still loading. */
export class AppErrorBoundary extends Component<Props, { failure: string | null; isStuck: boolean }> {
  override state = { failure: null, isStuck: false }
  private hasTriedAgain = false

  static getDerivedStateFromError(error: unknown) {
    return { failure: messageOf(error) }
  }

  override componentDidCatch(error: unknown) {
    console.error(`[${this.props.name}]`, error)
    window.reportToLog?.(`app crashed: ${this.props.name}`, messageOf(error))
    // Firefox and Safari remember a file that did not come for as long as the page lives, and an updated server has it no more.
    if (this.hasTriedAgain) void isServed().then((isStuck) => this.setState({ isStuck }))
  }

  override componentDidMount() {
    if (this.props.unasked) addEventListener('online', this.tryAgain)
  }

  /** Opened anew, it begins anew. */
  override componentWillUnmount() {
    removeEventListener('online', this.tryAgain)
    if (this.state.failure !== null) askAgain()
  }

  private tryAgain = () => {
    if (this.state.failure === null) return
    this.hasTriedAgain = true
    askAgain()
    this.setState({ failure: null, isStuck: false })
  }

  /** Locking saves what waits to be saved. */
  private startAgain = async () => {
    await window.quenrix.vault.lock()
    await startAgain()
  }

  override render() {
    const { name, quiet, unasked, children } = this.props
    const { failure, isStuck } = this.state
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
        <b>{name} hit a problem.</b>
        <code>{plainErrorText(failure)}</code>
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
