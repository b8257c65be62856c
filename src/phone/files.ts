/**
 * Text files in one folder of the app. Reading a missing file gives null, and removing one does nothing; every other
 * failure is thrown.
 */
export interface Files {
  read(name: string): Promise<string | null>
  write(name: string, text: string): Promise<void>
  /** Bytes on a phone, characters in a browser. */
  size(name: string): Promise<number | null>
  /**
   * When the file's text was last written, in Unix milliseconds; null if unknown. Moving the file does not change this.
   * On a phone, the text may reach the disk up to half a minute later. In a browser, this is 0: a finished write is on
   * the disk already.
   */
  writtenAt(name: string): Promise<number | null>
  /** The `size` that a file with this text would have. */
  measure(text: string): number
  /**
   * Moves a file, replacing any file with the new name. If the app ends in the middle, the moved file is still
   * complete, under its old name or its new one.
   */
  rename(from: string, to: string): Promise<void>
  remove(name: string): Promise<void>
  list(): Promise<string[]>
}
