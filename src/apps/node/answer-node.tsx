/*
 * Lets this computer answer questions for the assistant: it offers the download of the model,
 * switches the node on and off, and shows what it does and earns. The node's state comes through
 * useHostState, and the progress of the download through a separate subscription. Until the state
 * says that the model is there, the download takes the place of the switch. When a download ends,
 * the state is asked for again, which connects the two.
 */
import { useEffect, useState } from 'react'
import { cleanErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import {
  type AnswerNode,
  type AnswerNodeState,
  desktopHost,
  type ModelPull,
  type Models,
} from '#people/desktop-host.ts'
import { Button } from '#ui/controls/button.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { Dials } from './dials.tsx'
import styles from './node.module.css'
import { useHostState } from './use-host-state.ts'

/**
 * The same id starts the download and picks out its progress reports, so both must go on using
 * this constant.
 */
const ORAMEL_MODEL_ID = 'oramel-26b'
/**
 * The type demands a text for each state the app knows. The lookup still falls back to an empty
 * text, since the state comes from the host while the app runs.
 */
const STATES: Readonly<Record<AnswerNodeState['state'], string>> = {
  off: 'Off',
  need: 'Needs the brain',
  loading: 'Waking the brain…',
  waiting: 'Waiting for a question',
  answering: 'Answering',
  resting: 'Resting (on battery)',
  trouble: 'Trouble',
}

/** A node that answers for the assistant; nothing if this device can't run one. */
export function AnswerNodePanel({ payTo }: { payTo: string }) {
  // Both the node and the model store must be there, because the panel can't get the model without
  // the second.
  const { oramelNode, oramel } = desktopHost()
  return oramelNode && oramel?.models ? <Answering node={oramelNode} models={oramel.models} payTo={payTo} /> : null
}

function Answering({ node, models, payTo }: { node: AnswerNode; models: Models; payTo: string }) {
  const { state, error, setError, change, again } = useHostState(node, node.onState, payTo)
  const [pull, setPull] = useState<ModelPull | null>(null)
  // This bridges the time between the click and the first progress report. While pull is still
  // null, GetBrain is given "starting" and shows its bar at once.
  const [pulling, setPulling] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the host's members stay the same.
  useEffect(
    () =>
      models.onPulled((told) => {
        // The host may report on other models too, and their progress must not move this bar.
        if (told.id !== ORAMEL_MODEL_ID) return
        setPull(told)
        if (told.done) void again()
      }),
    [],
  )
  const getBrain = async () => {
    setError('')
    setPulling(true)
    // A failed download is turned into an error text here and doesn't reject, so the next line
    // still runs and ends the "pulling" state. On success, again runs before that.
    await models.pull(ORAMEL_MODEL_ID).then(again, (failure: unknown) => setError(cleanErrorText(failure)))
    setPulling(false)
  }
  // Undefined until the state has arrived, and also if the host reports no earnings; the dials
  // then show a dash, not a zero.
  const earned = state?.earned
  return (
    <section className={styles.section}>
      <header>
        <h2>Answer for Oramel</h2>
        {state?.have && (
          <Button onClick={() => change({ on: !state.on })}>{state.on ? 'Stop answering' : 'Answer for Oramel'}</Button>
        )}
      </header>
      <p className={styles.hint}>
        This computer runs Oramel's brain on its graphics card and answers questions people ask Oramel. It never learns
        who asked, and their private details arrive as stand-ins. Half of what each answer costs is paid to this wallet
        with the node's payouts.
      </p>
      {state && !state.have && (
        <GetBrain
          state={state}
          pull={pulling || (pull && !pull.done) ? (pull ?? 'starting') : null}
          onGet={getBrain}
          onPause={() => void models.stopPull()}
        />
      )}
      {state?.have && state.brain && <BrainLine brain={state.brain} />}
      <Dials
        goodRow={state?.on && ['waiting', 'answering'].includes(state.state) ? 'Status' : undefined}
        rows={{
          Status: state ? (state.on ? (STATES[state.state] ?? '') : 'Off') : '…',
          'Answers this run': state?.answered === undefined ? '—' : groupDigits(state.answered),
          'Answers in all': earned ? groupDigits(earned.answers) : '—',
          'Earned answering': earned ? `${groupDigits(earned.sats)} sats` : '—',
        }}
      />
      {state?.on && state.state === 'loading' && <Waking progress={state.progress} />}
      {state?.note && <p className={state.state === 'trouble' ? styles.bad : styles.hint}>{state.note}</p>}
      <ErrorLine text={error} />
      {state && state.memoryGB < 24 && (
        <p className={styles.hint}>
          This computer has {state.memoryGB} GB of memory. The brain wants about 24 GB with a graphics card of 8 GB, or
          a card that holds it all.
        </p>
      )}
      <p className={styles.hint}>
        Works best with a graphics card of 8 GB or more and 32 GB of memory, plugged in, with Quenrix open. On battery
        it rests. Waking the brain takes a minute or two.
      </p>
    </section>
  )
}

/**
 * Names the card, or else the GPU, or else the processor. The layers are compared with undefined
 * so that a count of 0 is still told: ", 0 of its layers on the card".
 */
const BrainLine = ({ brain }: { brain: NonNullable<AnswerNodeState['brain']> }) => (
  <>
    <p>
      {brain.card ?? brain.gpu ?? 'the processor'}
      {brain.layersOnCard !== undefined && `, ${brain.layersOnCard} of its layers on the card`}
    </p>
    {brain.fellBack && (
      <p className={styles.hint}>
        The card would not take as much of the brain as planned, so less of it is there: slower, but answering.
      </p>
    )}
  </>
)

function Waking({ progress }: { progress: number | undefined }) {
  // Progress is a fraction from 0 to 1: 0.426 becomes 43. A missing value stays undefined and
  // reads as "Getting the engine ready…", whereas a real 0 reads as "0% of the brain loaded".
  const percent = progress === undefined ? undefined : Math.round(progress * 100)
  return (
    <div>
      <ProgressBar label="Waking the brain" value={percent} />
      <small>{percent === undefined ? 'Getting the engine ready…' : `${percent}% of the brain loaded`}</small>
    </div>
  )
}

/**
 * Counts in decimal gigabytes, with one digit after the point: 16,800,000,000 bytes become "16.8
 * GB".
 */
const gigabytes = (bytes: number): string => `${(bytes / 1e9).toFixed(1)} GB`

/** Where the model comes from, in words. */
const sourceText = (source: string | undefined): string =>
  source ? (source === 'chain' ? ', from the chain' : ', from Hugging Face') : ''

/**
 * A total that is missing or 0 counts as not started, so no "0.0 GB of 0.0 GB" is shown. Checking
 * goes before the figures. With 4.2e9 of 16.8e9 bytes from the chain, the text is "4.2 GB of 16.8
 * GB, from the chain".
 */
function pullText(pull: ModelPull | 'starting'): string {
  if (pull === 'starting' || !pull.total) return 'Starting…'
  return pull.checking ? 'Checking it…' : `${gigabytes(pull.got)} of ${gigabytes(pull.total)}${sourceText(pull.source)}`
}

interface GetBrainProps {
  state: AnswerNodeState
  /**
   * Null means that no download is running, so the button is offered; "starting" means that one
   * was asked for but nothing has been reported yet.
   */
  pull: ModelPull | 'starting' | null
  onGet: () => void
  onPause: () => void
}

function GetBrain({ state: { freeGB, needGB }, pull, onGet, onPause }: GetBrainProps) {
  // The text "starting" passes this test as well, which is why the bar rules it out before it
  // reads the total. With 4.2e9 of 16.8e9 bytes the bar stands at 25.
  if (pull)
    return (
      <div className={styles.section}>
        <ProgressBar
          label="The brain"
          value={pull !== 'starting' && pull.total ? (pull.got / pull.total) * 100 : undefined}
        />
        <small>{pullText(pull)}</small>
        <Button onClick={onPause}>Pause</Button>
      </div>
    )
  // If the free space is unknown, only the need is told and the button stays enabled. If it is
  // known, it must reach the need: with 18 GB needed, 17 disables the button and 18 doesn't.
  const room = freeGB === undefined ? `It needs ${needGB} GB free.` : `${freeGB} GB free here; it needs ${needGB} GB.`
  return (
    <>
      <Button kind="main" disabled={freeGB !== undefined && freeGB < needGB} onClick={onGet}>
        Get the brain (16.8 GB)
      </Button>
      <p className={styles.hint}>
        {room} From its parts on chain, checked before it is used. A download that stops goes on from where it was.
      </p>
    </>
  )
}
