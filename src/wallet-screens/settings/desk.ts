// What every block of the settings works with: the settings as they are, tasks that run one by one, and the line that says
// how the last press went.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import type { WalletSettings, WalletState } from '#common/types/wallet.ts'
import { useIsShown } from '#ui/use-is-shown.ts'

export interface SettingsProps {
  state: WalletState
  /** Whether the shell is doing something for the user, or reading the chain. */
  busy: boolean
  /** Runs a task, and keeps the shell busy until it ends. */
  run: (task: () => Promise<void>) => Promise<unknown>
  refresh: () => Promise<void>
  onState: (state: WalletState) => void
  /** Says something where it is seen from every screen. */
  onNote: (text: string, isError?: boolean) => void
  /** Whether the app with this id exists yet. */
  hasApp: (id: string) => boolean
  /** Shows a new wallet's words, for the user to write down. */
  onPhrase: (phrase: string) => void
}

export interface Desk extends SettingsProps {
  /** The settings, including changes that are still being saved. */
  settings: WalletSettings
  saving: boolean
  /** The name of the task that runs for this screen. */
  running: string | null
  /** Saves what changed; returns whether that worked. */
  save: (patch: Partial<WalletSettings>) => Promise<boolean>
  /** Runs a long task, and then shows the text that it returns. */
  perform: (name: string, task: () => Promise<string | undefined>) => Promise<void>
  note: Note | null
  clearNote: () => void
}

interface Note {
  text: string
  isError?: boolean
}

const SAVED: Note = { text: 'Saved.' }
const SAVED_SHOWN_MS = 1_800

export function useDesk(props: SettingsProps): Desk {
  const { state, run, onState, onNote } = props
  const [patches, setPatches] = useState<readonly Partial<WalletSettings>[]>([])
  const [running, setRunning] = useState<string | null>(null)
  const [note, setNote] = useState<Note | null>(null)

  const isShown = useIsShown()
  /** A user who has gone to another screen is told there. */
  const tell = (told: Note) => (isShown() ? setNote(told) : onNote(told.text, told.isError))

  const save = async (patch: Partial<WalletSettings>): Promise<boolean> => {
    setPatches((all) => [...all, patch])
    try {
      onState(await window.quenrix.wallet.settings(patch))
      setNote(SAVED)
      later(SAVED_SHOWN_MS, () => setNote((now) => (now === SAVED ? null : now)))
      return true
    } catch (failure) {
      // Even if a full device did not save the change, the open wallet may already use it: show what the wallet says.
      await window.quenrix.wallet.state().then(onState, () => {})
      tell({ text: messageOf(failure), isError: true })
      return false
    } finally {
      setPatches((all) => all.filter((one) => one !== patch))
    }
  }

  const perform = async (name: string, task: () => Promise<string | undefined>): Promise<void> => {
    setNote(null)
    setRunning(name)
    await run(async () => {
      try {
        const text = await task()
        if (text) tell({ text })
      } catch (failure) {
        tell({ text: messageOf(failure), isError: true })
      }
    })
    setRunning(null)
  }

  return {
    ...props,
    settings: Object.assign({}, state.settings, ...patches),
    saving: patches.length > 0,
    running,
    save,
    perform,
    note,
    clearNote: () => setNote(null),
  }
}
