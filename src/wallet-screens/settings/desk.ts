// The state that all blocks of the settings share: the settings, the task that is running, and a note for the user.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import type { WalletSettings, WalletState } from '#common/types/wallet.ts'
import { useIsShown } from '#ui/use-is-shown.ts'

export interface SettingsProps {
  state: WalletState
  /** Whether the app is busy with a task, or reading the chain. */
  busy: boolean
  /** Runs a task. The whole app counts as busy until the task ends. */
  run: (task: () => Promise<void>) => Promise<unknown>
  refresh: () => Promise<void>
  onState: (state: WalletState) => void
  /** Shows a note to the user, whichever screen they are on. */
  onNote: (text: string, isError?: boolean) => void
  /** Whether an app with this id exists. */
  hasApp: (id: string) => boolean
  /** Shows the recovery phrase of a new wallet, so that the user can write it down. */
  onPhrase: (phrase: string) => void
}

export interface Desk extends SettingsProps {
  /** The settings, including changes that are still being saved. */
  settings: WalletSettings
  saving: boolean
  /** The name of the task that the settings are running; null if there is none. */
  running: string | null
  /** Saves what changed; returns whether that worked. */
  save: (patch: Partial<WalletSettings>) => Promise<boolean>
  /** Runs a long task, and then shows the text that it returns, or its error. */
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
  /** Shows a note here, or above another screen if the user has left the settings. */
  const tell = (told: Note) => (isShown() ? setNote(told) : onNote(told.text, told.isError))

  const save = async (patch: Partial<WalletSettings>): Promise<boolean> => {
    setPatches((all) => [...all, patch])
    try {
      onState(await window.quenrix.wallet.settings(patch))
      setNote(SAVED)
      later(SAVED_SHOWN_MS, () => setNote((now) => (now === SAVED ? null : now)))
      return true
    } catch (failure) {
      // Some screens may already show the new setting. Go back to the settings that the wallet really uses.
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
