// The song that belongs to where the player is. A page may sound only after the first press.
import { startCasinoAudio } from '../sound/mixer.ts'
import { playSong, type SongName, stopSong } from '../sound/songs.ts'

export class Music {
  isStarted = false
  private song: SongName | null = null

  /** At the first press or key, whatever it is for. */
  start(song: SongName): void {
    if (this.isStarted) return
    this.isStarted = true
    startCasinoAudio()
    this.play(song)
  }

  play(song: SongName): void {
    if (!this.isStarted || song === this.song) return
    this.song = song
    playSong(song)
  }

  /** Out of sight; `play` goes on. */
  stop(): void {
    this.song = null
    stopSong()
  }
}
