// Plays the voices of a room, each from the place where its speaker stands.
import { every, later, now } from '#common/clock.ts'
import { openAudio } from '#ui/sounds/audio.ts'
import type { VoiceChunk } from './chunk.ts'
import { canPlay, VoicePlayer } from './player.ts'
import { weigh } from './weigh.ts'

const SWEEP_MS = 2000
const SILENT_MS = 4000
/** How long the last pieces of a recording may still be heard after it has ended. */
const PLAY_OUT_MS = 1500

export class Voices {
  /** How far voices can be heard, in the room's units. */
  range = 40
  private listener = { x: 0, z: 0, yaw: 0 }
  private readonly players = new Map<string, VoicePlayer>()
  private readonly told: (id: string, on: boolean) => void
  private readonly stopSweeping: () => void

  /** `told` is called when somebody's voice begins, and when it ends. */
  constructor(told: (id: string, on: boolean) => void) {
    this.told = told
    this.stopSweeping = every(SWEEP_MS, () => {
      for (const [id, player] of this.players) if (now() - player.heardAt > SILENT_MS) this.stop(id)
    })
  }

  hear(piece: VoiceChunk): void {
    const { id, chunk, mime, first, last, end } = piece
    if (end) {
      this.playOut(id)
      return
    }
    if (!chunk || !mime || !canPlay(mime)) return
    if (first) this.stop(id)
    const player = this.players.get(id) ?? (first ? this.begin(piece, mime) : null)
    if (!player) return
    player.hear(piece)
    this.weigh(player)
    if (last) this.playOut(id)
  }

  /** Sets where the player stands and faces. The voices are heard from there. */
  listen(place: { x: number; z: number; yaw: number }): void {
    this.listener = { x: place.x, z: place.z, yaw: place.yaw }
    for (const player of this.players.values()) this.weigh(player)
  }

  /** Stops a speaker's voice. With `only`, does nothing if a newer recording of the same speaker is playing by now. */
  stop(id: string, only?: VoicePlayer): void {
    const player = this.players.get(id)
    if (!player || (only && only !== player)) return
    this.players.delete(id)
    this.told(id, false)
    player.stop()
  }

  close(): void {
    this.stopSweeping()
    for (const id of [...this.players.keys()]) this.stop(id)
  }

  private begin(piece: VoiceChunk, mime: string): VoicePlayer | null {
    const audio = openAudio()
    if (!audio) return null
    const player: VoicePlayer = new VoicePlayer(audio, piece, mime, () => this.stop(piece.id, player))
    this.players.set(piece.id, player)
    this.told(piece.id, true)
    return player
  }

  private playOut(id: string): void {
    const player = this.players.get(id)
    if (player) later(PLAY_OUT_MS, () => this.stop(id, player))
  }

  private weigh(player: VoicePlayer): void {
    player.weigh(weigh(this.listener, player.place, this.range))
  }
}
