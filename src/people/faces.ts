// The list of all people: their names, handles and pictures, by address.

import { pick } from '#common/json.ts'
import { readAs } from '#common/shape.ts'
import type { FaceEntry, Faces } from '#common/types/people.ts'
import { PersonName } from './person-name.ts'
import { tierOf } from './rings.ts'
import { sharedList } from './shared-list.ts'

function readFace(entry: unknown): FaceEntry {
  const texts = (['p', 'h'] as const).flatMap((name) => {
    const value = pick(entry, name)
    return typeof value === 'string' ? [[name, value]] : []
  })
  const name = readAs(PersonName, pick(entry, 'n'))
  const tier = tierOf(pick(entry, 'r'))
  const badge = pick(entry, 'v')
  return {
    ...Object.fromEntries(texts),
    ...(name && { n: name }),
    ...(pick(entry, 'q') ? { q: 1, ...(tier && { r: tier }) } : {}),
    ...(badge === 1 || badge === 2 ? { v: badge } : {}),
  }
}

function readFaces(body: unknown): Faces {
  const entries = pick(body, 'faces')
  const faces = new Map<string, FaceEntry>()
  for (const entry of Array.isArray(entries) ? entries : []) {
    const address = pick(entry, 'a')
    if (typeof address === 'string') faces.set(address, readFace(entry))
  }
  return faces
}

export const faceList = sharedList('/api/faces', readFaces)

/**
 * Returns the list of people, and reads it first if necessary. null if it could never be read. In a component, call
 * `useFaces()` instead.
 */
export const loadFaces = faceList.load
