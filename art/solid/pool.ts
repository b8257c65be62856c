// Draws many pictures at once, one worker for each core, and keeps them in .cache/art: a second run only draws what is
// missing, and what its caller names.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { parentPort, Worker } from 'node:worker_threads'
import type { Picture } from './picture.ts'

const CACHE = '.cache/art'

const keep = (file: string, { w, h, px }: Picture) =>
  writeFileSync(file, Buffer.concat([Buffer.from(Uint16Array.of(w, h).buffer), px]))

function kept(file: string): Picture {
  const bytes = readFileSync(file)
  return { w: bytes.readUInt16LE(0), h: bytes.readUInt16LE(2), px: new Uint8Array(bytes.subarray(4)) }
}

/**
 * Returns the pictures of `names`. The script `worker`, which calls `answer`, draws those that are missing or match
 * `again`. Set CORES to how many to draw at once.
 */
export async function drawAll(
  family: string,
  worker: string,
  names: readonly string[],
  again?: RegExp,
): Promise<Map<string, Picture>> {
  mkdirSync(`${CACHE}/${family}`, { recursive: true })
  const file = (name: string) => `${CACHE}/${family}/${name}.bin`
  const left = names.filter((name) => again?.test(name) || !existsSync(file(name)))
  console.log(`${family}: ${left.length} of ${names.length} pictures to draw`)
  const cores = Math.min(Number(process.env.CORES ?? availableParallelism()), left.length)
  await Promise.all(
    Array.from({ length: cores }, () =>
      drawn(worker, left, (name, picture) => {
        keep(file(name), picture)
      }),
    ),
  )
  return new Map(names.map((name) => [name, kept(file(name))]))
}

/** Runs one worker until nothing is left to draw. */
function drawn(script: string, left: string[], save: (name: string, picture: Picture) => void) {
  return new Promise<void>((resolve, reject) => {
    const worker = new Worker('./scripts/run.mjs', { argv: [script] })
    const next = () => {
      const name = left.shift()
      if (name === undefined) worker.terminate().then(() => resolve(), reject)
      else worker.postMessage(name)
    }
    worker.on('error', reject)
    worker.on('message', (message: { name: string; picture: Picture }) => {
      save(message.name, message.picture)
      next()
    })
    next()
  })
}

/** The worker's side: draws each picture that it is asked for. */
export function answer(draw: (name: string) => Picture) {
  parentPort?.on('message', (name: string) => parentPort?.postMessage({ name, picture: draw(name) }))
}
