/**
 * Text files in one folder of the app. Reading a missing file gives null, and removing one does nothing; every other
 * failure is thrown.
 */
export interface Files {
  read(name: string): Promise<string | null>
  write(name: string, text: string): Promise<void>
  /** In the same unit as `measure`. */
  size(name: string): Promise<number | null>
  /**
   * When the file's text was last written, in Unix milliseconds; moving the file does not change this. A phone may take
   * another half a minute to put the text on the disk. 0 if a finished write is always on the disk already; null if
   * unknown.
   */
  writtenAt(name: string): Promise<number | null>
  /** The size of a file with this text, in whichever unit is quick to count here. */
  measure(text: string): number
  /**
   * Moves a file, replacing any file with the new name. If the app ends in the middle, the moved file is whole under
   * its old name or its new one.
   */
  rename(from: string, to: string): Promise<void>
  remove(name: string): Promise<void>
  list(): Promise<string[]>
}
