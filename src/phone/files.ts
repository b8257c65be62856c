/** Text files in one folder of the app. A missing file is null, never an error; every other failure is thrown. */
export interface Files {
  read(name: string): Promise<string | null>
  write(name: string, text: string): Promise<void>
  /** As `measure` counts. */
  size(name: string): Promise<number | null>
  /** The size of a file with this text, in whatever unit is cheap here. */
  measure(text: string): number
  /** Moves a file, replacing what stands under the new name; either both happen or nothing. */
  rename(from: string, to: string): Promise<void>
  remove(name: string): Promise<void>
  list(): Promise<string[]>
}
