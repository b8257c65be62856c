// What each release brought, the newest first.
interface NewsEntry {
  /**
   * Also the React key of the entry on the news page, so no two entries may share a version.
   */
  readonly version: string
  readonly title: string
  readonly changes: readonly string[]
}

/**
 * The news page shows the entries in this order and does not sort them, so a new one belongs at
 * the top.
 */
export const MAZE_NEWS: readonly NewsEntry[] = [
  {
    version: '0.99.459',
    title: 'The Maze opens',
    changes: [
      'Every block of the chain is a room to walk through, the same for everybody.',
      'Foes, weapons, keys, switches and secrets; a death begins a new run at Genesis.',
      '"Save & exit" writes a run on chain, and you can continue it on another device.',
      'Others walk there with you, and their skulls keep their last words.',
      'The maze can be seen and played from above.',
      'Left alone, Quenrix can drift through it: Settings, "Screensaver".',
    ],
  },
]
