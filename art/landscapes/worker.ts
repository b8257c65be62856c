// Paints the place that make.ts asks for.
import { parentPort } from 'node:worker_threads'
import { paint } from './paint.ts'
import { PLACES } from './places.ts'

// Answers each request with its painted place; an unknown name throws, which ends this worker with
// an 'error' event for its owner.
parentPort?.on('message', ({ name, width, height }: { name: string; width: number; height: number }) => {
  const place = PLACES[name]
  if (!place) throw new Error(`The land has no place "${name}".`)
  parentPort?.postMessage(paint(place(), name, width, height))
})
