// The song that belongs to where the player is. A page may sound only after the user's first press somewhere on it.
import { startCasinoAudio } from '../sound/mixer.ts'
import { playSong, type SongName, stopSong } from '../sound/songs.ts'

export class Music {
  /** It plays, or the player has pressed for it where nothing can sound. */
  isStarted = false
  private song: SongName | null = null

  play(song: SongName): void {
    if (song === this.song || !startCasinoAudio()) return
    this.isStarted = true
    this.song = song
    playSong(song)
  }

  /** At a press or a key, whatever it is for. */
  start(song: SongName): void {
    this.play(song)
    this.isStarted = true
  }

  /** Out of sight; `play` goes on. */
  stop(): void {
    this.song = null
    stopSong()
  }
}
