// What only the app on a computer brings: a node of the network, the assistant's brain, and files. A phone has none of it.
import type { Quenrix } from '#common/types/facade.ts'

export interface NodeStats {
  on: boolean
  state: 'running' | 'starting' | 'resting' | 'trouble'
  /** How much space the node may use. */
  diskGB: number
  /** How many records the node keeps, and their size. */
  kept: number
  keptMB: number
  fetched: number
  proofs: number
  /** Satoshis earned and not paid yet, and paid so far. */
  credit: number
  paid: number
  /** How many of the network's records the node holds. */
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
  /** `fellBack`: fewer layers than planned fitted on the card. */
  brain?: { card?: string; gpu?: string; layersOnCard?: number; fellBack?: boolean }
  /** 0 to 1 while the model loads. */
  progress?: number
  /** How many questions were answered since the node was switched on, and what it has earned in all. */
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
  /** "chain" if the model is put together from parts on chain. */
  source?: string
  done?: boolean
}

/** Calls the listener until the returned function is called. */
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
  /** Settles when the model is in place. */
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
