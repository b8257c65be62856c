/** Text files in one folder of the app. A missing file is null, never an error; every other failure is thrown. */
export interface Files {
  read(name: string): Promise<string | null>
  write(name: string, text: string): Promise<void>
  /** As `measure` counts. */
  size(name: string): Promise<number | null>
  /**
   * When its bytes were last written, in milliseconds; a move changes nothing of it. A phone writes them to the disk up to
   * half a minute later. 0 where a write is on the disk as soon as it is done; null when nobody knows.
   */
  writtenAt(name: string): Promise<number | null>
  /** The size of a file with this text, in whatever unit is cheap here. */
  measure(text: string): number
  /** Moves a file, replacing what stands under the new name; either both happen or nothing. */
  rename(from: string, to: string): Promise<void>
  remove(name: string): Promise<void>
  list(): Promise<string[]>
}
