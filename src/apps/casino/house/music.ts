// Plays the song for the place where the player is. Browsers allow a page to make sounds only after the user's first
// press on it.
import { startCasinoAudio } from '../sound/mixer.ts'
import { playSong, type SongName, stopSong } from '../sound/songs.ts'

export class Music {
  /** Whether a song was ever started, or the player has pressed something. */
  isStarted = false
  private song: SongName | null = null

  play(song: SongName): void {
    if (song === this.song || !startCasinoAudio()) return
    this.isStarted = true
    this.song = song
    playSong(song)
  }

  /** Like `play`, but also notes that the player has pressed something. */
  start(song: SongName): void {
    this.play(song)
    this.isStarted = true
  }

  /** Stops the song, for example while the casino is out of sight. `play` starts it again. */
  stop(): void {
    this.song = null
    stopSong()
  }
}
