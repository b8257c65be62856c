// What only the app on a computer has: a node that stores the network's records, an AI model that answers questions,
// and a way to save the assistant's drawings.
import type { Quenrix } from '#common/types/facade.ts'

export interface NodeStats {
  on: boolean
  state: 'running' | 'starting' | 'resting' | 'trouble'
  /** How many gigabytes the node may use. */
  diskGB: number
  /** How many records the node stores. */
  kept: number
  /** The size of the stored records in megabytes. */
  keptMB: number
  fetched: number
  proofs: number
  /** Satoshis that the node has earned, but that are not paid out yet. */
  credit: number
  /** Satoshis that the node has earned and that are paid out. */
  paid: number
  /** How many of the network's records this node already has. */
  progress?: { done: number; of: number }
  note?: string
}

export interface AnswerNodeState {
  /** Whether the model is on this computer. */
  have: boolean
  on: boolean
  state: 'off' | 'need' | 'loading' | 'waiting' | 'answering' | 'resting' | 'trouble'
  freeGB?: number
  needGB: number
  memoryGB: number
  /** The graphics card that the model uses. `fellBack` is set if the card had less room than expected. */
  brain?: { card?: string; gpu?: string; layersOnCard?: number; fellBack?: boolean }
  /** How much of the model has been loaded into memory, from 0 to 1. */
  progress?: number
  /** `answered` counts the answers of this run. `earned` counts all answers, and the satoshis for them. */
  answered?: number
  earned?: { answers: number; sats: number }
  note?: string
}

/** The download of a model to this computer. Sizes are in bytes. */
export interface ModelPull {
  id: string
  got: number
  total: number
  checking?: boolean
  /** Where the model comes from. "chain" means that it is put together from parts on chain. */
  source?: string
  done?: boolean
}

/** Adds a listener, and returns a function that removes it. */
type Listening<Told> = (listener: (told: Told) => void) => () => void

export interface StorageNode {
  get(): Promise<NodeStats>
  set(change: { on?: boolean; diskGB?: number; payTo?: string }): Promise<NodeStats>
  onStats: Listening<NodeStats>
}

export interface AnswerNode {
  get(): Promise<AnswerNodeState>
  set(change: { on?: boolean; payTo?: string }): Promise<AnswerNodeState>
  onState: Listening<AnswerNodeState>
}

export interface Models {
  /** Downloads a model. Resolves when the model is ready. */
  pull(id: string): Promise<unknown>
  stopPull(): Promise<unknown>
  onPulled: Listening<ModelPull>
}

interface DesktopHost {
  node?: StorageNode
  oramelNode?: AnswerNode
  oramel?: { models?: Models }
  wallet: { saveDrawing?: (code: string, fileName: string) => Promise<{ saved: boolean }> }
}

export const desktopHost = (): DesktopHost => window.quenrix as Quenrix & DesktopHost
