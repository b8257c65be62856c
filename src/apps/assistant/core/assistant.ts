// The assistant: its conversations, and the one question that is being answered. All windows share it.
import { every, now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'
import { randomBytes } from '#common/random.ts'
import { loadHolders } from '#people/holders.ts'
import { numbersAt } from '#people/numbers.ts'
import { answerQuestion } from './answering.ts'
import { type Convo, type Turn, titleOf } from './conversation.ts'
import { drawingsOf } from './drawings.ts'
import { readFounder, readLive, readPersonas } from './live.ts'
import { loadChats, saveChats } from './memory/conversations.ts'
import { buildOutgoing, privateWords } from './memory/outgoing.ts'
import { loadProfile, type Profile, saveProfile } from './memory/profile.ts'
import { type AssistantState, mayAsk, NOTHING_YET, selectedConvo } from './state.ts'

const LIVE_EVERY_MS = 60_000
/** How often to look for the assistant while it is down. The user may just be in a tunnel. */
const LIVE_AGAIN_MS = 10_000
/**
 * How often to save an answer while it arrives. Once the wallet is locked or the app is closed, it can't be saved any
 * more.
 */
const KEEP_EVERY_MS = 10_000

/** Matches the 42 in "#42", "user 42", "number 42" and "no. 42". */
const ANY_NUMBER = /(?<=(?:#|\b(?:user|number|no)\b)\W{0,3})\d+/gi

const newConvoId = (): string =>
  now().toString(36) + Array.from(randomBytes(5), (byte) => (byte % 36).toString(36)).join('')

export class Assistant {
  private state = NOTHING_YET
  private readonly listeners = newListeners()
  private windows = 0
  private end = () => {}
  /** The identity address that the conversations belong to; "" if there is none. */
  private address = ''
  private question: AbortController | null = null
  /**
   * Counts up when the first window opens, the identity changes or the last window closes. Whatever arrives for an
   * earlier run is ignored.
   */
  private run = 0

  getState = (): AssistantState => this.state

  readonly subscribe = this.listeners.subscribe

  private set(change: Partial<AssistantState>): void {
    this.state = { ...this.state, ...change }
    this.listeners.tell()
  }

  /**
   * Call this when a window opens, and the returned function when it closes. Once no window is open, the question is
   * stopped and the state is cleared.
   */
  open = (): (() => void) => {
    if (this.windows++ === 0) this.begin()
    let isOpen = true
    return () => {
      if (isOpen && --this.windows === 0) this.close()
      isOpen = false
    }
  }

  private begin(): void {
    const look = async () => {
      const { run } = this
      const live = await readLive()
      if (run === this.run) this.set({ live })
    }
    const load = () => {
      this.drop()
      // These two are the same for every identity; everything else starts afresh.
      const { personas, live } = this.state
      this.set({ ...NOTHING_YET, personas, live })
      void this.load()
      void look()
    }
    load()
    void readPersonas().then((personas) => personas.length > 0 && this.windows > 0 && this.set({ personas }))
    const lookAgain = () => {
      if (!this.state.live?.up) void look()
    }
    const ends = [every(LIVE_EVERY_MS, look), every(LIVE_AGAIN_MS, lookAgain), listen('quenrix:signer', load)]
    this.end = () => {
      for (const end of ends) end()
    }
  }

  private close(): void {
    this.drop()
    this.end()
    this.set(NOTHING_YET)
  }

  private async load(): Promise<void> {
    const { run } = this
    const { address } = await window.quenrix.wallet.identityAddress().catch(() => ({ address: '' }))
    if (run !== this.run) return
    this.address = address
    void loadHolders()
    if (address) void readFounder(address).then((founder) => run === this.run && this.set({ founder }))
    const convos = await loadChats(address)
    const profile = await loadProfile(address)
    if (run === this.run) this.set({ convos, profile, selected: convos[0]?.id ?? null, isReady: true })
  }

  /**
   * Selects a conversation. With null, the next question begins a new one; while a question is being answered, null
   * changes nothing.
   */
  select = (id: string | null): void => {
    if (id !== null || !this.state.answering) this.set({ selected: id })
  }

  choosePersona = (persona: string): void => this.set({ persona })

  look = (drawing: AssistantState['drawing']): void => this.set({ drawing })

  changeProfile = (change: Partial<Profile>): void => {
    if (!this.state.isReady) return
    const profile = { ...this.state.profile, ...change }
    this.set({ profile })
    void saveProfile(this.address, profile)
  }

  /**
   * Deletes a conversation. While a question is being answered, its conversation and the selected one can't be deleted.
   */
  forget = (id: string): void => {
    const { answering, selected, convos } = this.state
    if (answering && [answering, selected].includes(id)) return
    const left = convos.filter((convo) => convo.id !== id)
    this.set({ convos: left, selected: selected === id ? (left[0]?.id ?? null) : selected })
    this.keep()
  }

  /** Saves the conversations. An answer that is under way is marked as stopped, in case the app closes now. */
  private keep(): void {
    const { answering, convos } = this.state
    const stopped = ({ said }: Convo) =>
      said.map((turn, at) => (at === said.length - 1 ? { ...turn, stopped: true as const } : turn))
    const kept = convos.map((convo) => (convo.id === answering ? { ...convo, said: stopped(convo) } : convo))
    void saveChats(this.address, kept)
  }

  /**
   * The user's own numbers, which are private. If they can't be looked up, returns every user number that the texts
   * mention.
   */
  private async ownNumbers(...texts: readonly unknown[]): Promise<readonly string[]> {
    if (!this.address) return []
    const holders = await loadHolders()
    const own = holders ? numbersAt(holders, this.address) : new Set(JSON.stringify(texts).match(ANY_NUMBER))
    return [...own].map((n) => `#${n}`)
  }

  private changeConvo(id: string, change: (convo: Convo) => Convo): void {
    this.set({ convos: this.state.convos.map((convo) => (convo.id === id ? change(convo) : convo)) })
  }

  private changeTurn(id: string, change: (turn: Turn) => Partial<Turn>): void {
    this.changeConvo(id, (convo) => ({
      ...convo,
      said: convo.said.map((turn, at) => (at === convo.said.length - 1 ? { ...turn, ...change(turn) } : turn)),
    }))
  }

  /** Asks the last question of the selected conversation again. */
  askAgain = async (): Promise<void> => {
    const convo = selectedConvo(this.state)
    const last = convo?.said.at(-1)
    if (convo && last && mayAsk(this.state)) await this.ask(last.q, { ...convo, said: convo.said.slice(0, -1) })
  }

  /** Asks a question; resolves when the answer has ended. Does nothing while no question may be asked: see `mayAsk`. */
  ask = async (typed: string, convo = selectedConvo(this.state)): Promise<void> => {
    const question = typed.trim()
    if (!question || !mayAsk(this.state)) return
    const before: Convo = convo ?? {
      id: newConvoId(),
      title: titleOf(question),
      t: now(),
      persona: this.state.persona,
      said: [],
      swaps: [],
    }
    const { id } = before
    const turn: Turn = { q: question, a: '', pages: [] }
    const others = this.state.convos.filter((other) => other.id !== id)
    const isAgain = convo !== selectedConvo(this.state)
    const asked = { ...before, said: [...before.said, turn], t: now() }
    this.set({ convos: [asked, ...others], selected: id, answering: id })

    // If a question is asked again, its old answer stays stored until some of the new one has arrived or the question
    // has ended.
    if (!isAgain) this.keep()

    const { run } = this
    this.question = new AbortController()
    const { signal } = this.question
    const isOn = () => run === this.run
    const endKeeping = every(KEEP_EVERY_MS, () => {
      if (isOn() && this.state.convos.find((one) => one.id === id)?.said.at(-1)?.a) this.keep()
    })
    const whenOn =
      <Args extends unknown[]>(work: (...args: Args) => void) =>
      (...args: Args) => {
        if (isOn()) work(...args)
      }
    try {
      const own = await this.ownNumbers(question, before, others, this.state.profile.note)
      const { profile } = this.state
      if (!isOn()) return
      const outgoing = buildOutgoing(before, question, { profile, convos: others, own })
      const { swaps, sent, hidden } = outgoing
      this.changeConvo(id, (now) => ({ ...now, swaps }))
      if (hidden > 0) this.changeTurn(id, () => ({ sent, hidden }))
      const price = await answerQuestion({
        outgoing,
        persona: before.persona,
        secret: profile.hide ? privateWords(profile, own) : null,
        signal,
        onHead: whenOn(({ pages, free }, isFirst) => {
          if (isFirst) this.changeTurn(id, () => ({ pages }))
          if (free !== undefined) this.set({ free })
        }),
        onPiece: whenOn((piece) => this.changeTurn(id, ({ a }) => ({ a: a + piece }))),
        onTool: whenOn((tool) => this.changeTurn(id, ({ tools = [] }) => ({ tools: [...tools, tool] }))),
        onSwaps: whenOn((all) => this.changeConvo(id, (now) => ({ ...now, swaps: all }))),
        onFree: whenOn((free) => this.set({ free })),
      })
      if (isOn()) this.finish(id, price)
    } catch (error) {
      if (isOn()) this.finish(id, signal.aborted ? { stopped: true } : { err: messageOf(error) })
    } finally {
      endKeeping()
    }
  }

  /**
   * Stops the question that is running; what has arrived stays. A payment or a tool that is under way finishes first.
   */
  stop = (): void => this.question?.abort()

  /** Like `stop`, but doesn't wait for a payment or a tool, because the user no longer sees this conversation. */
  private drop(): void {
    const { answering } = this.state
    this.stop()
    if (answering) this.finish(answering, { stopped: true })
    this.run++
  }

  private finish(id: string, outcome: Partial<Turn>): void {
    this.question = null
    this.changeTurn(id, () => outcome)
    this.set({ answering: null })
    this.keep()
    const { convos, selected } = this.state
    const convo = convos.find((one) => one.id === id)
    const drawings = convo && outcome.cost !== undefined ? drawingsOf(convo) : []
    if (selected === id && drawings.at(-1)?.turn === (convo?.said.length ?? 0) - 1)
      this.set({ drawing: { convo: id, at: drawings.length - 1 } })
  }
}

export const assistant = new Assistant()
