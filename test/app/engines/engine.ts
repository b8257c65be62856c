// What a browser's own remote control has to offer, so that the same walk can run in every engine. What a person does
// is in `hand.ts`.
import { type ChildProcess, type SpawnOptions, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { onTestFinished } from 'vitest'

export interface Engine {
  open(address: string): Promise<void>
  /** Runs a function in the page. It takes and returns plain data, and can use nothing else from its file. */
  run<Answer>(code: (...args: never[]) => Answer | Promise<Answer>, ...args: readonly unknown[]): Promise<Answer>
  /**
   * Moves fingers and presses keys. Both standards of remote control take the same lists of actions, one for each
   * device.
   */
  act(devices: readonly object[]): Promise<void>
  /** Puts a file from the disk into the field that a selector finds. */
  choose(selector: string, file: string): Promise<void>
  /** A PNG of the page as it stands. */
  picture(): Promise<Buffer>
  /** Closes all tabs but the first; returns how many there were. */
  closeTabs(): Promise<number>
}

export const SCREEN = { width: 412, height: 915 }

/** The first of these programs that this machine has. */
export function findProgram(...names: readonly string[]): string | undefined {
  return names.find((name) => spawnSync('sh', ['-c', `command -v ${name}`]).status === 0)
}

/** Starts a program that ends with the test. Clean-up that was registered before runs after that. */
export function start(program: string, args: readonly string[], how: SpawnOptions): ChildProcess {
  const started = spawn(program, args, how)
  onTestFinished(async () => {
    if (started.exitCode !== null || started.signalCode !== null) return
    started.kill()
    await once(started, 'exit')
  })
  return started
}

/** Opens a screen that nobody sees (Xvfb), on which both engines draw in 3D; returns its name. */
export async function openScreen(): Promise<string> {
  const size = `${SCREEN.width}x${SCREEN.height}x24`
  const screen = start('Xvfb', ['-displayfd', '3', '-screen', '0', size, '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, 'data')
  return `:${String(display).trim()}`
}
