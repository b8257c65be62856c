// Names and pictures that the user holds, for the search.
import { useEffect, useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { listOf, maybe, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

export interface Owned {
  kind: 'picture' | 'name'
  label: string
  /** The picture's address. */
  picture?: string
}

const MOST_MEMES = 40
const Memes = record({ memes: listOf(record({ image: text, title: maybe(text) })) })
const Names = record({ names: listOf(record({ name: text })) })

const none = () => []

/** The pictures that the user's wallets hold. Pictures without a name are left out. */
async function readPieces(): Promise<Owned[]> {
  const { ordinals } = await window.quenrix.wallet.state()
  return ordinals.flatMap(({ name, contentType, contentUrl }): Owned[] =>
    name && contentType?.startsWith('image/') ? [{ kind: 'picture', label: name, picture: contentUrl }] : [],
  )
}

/** Memes that belong to this address, according to the network. */
async function readMemes(address: string): Promise<Owned[]> {
  const { memes } = await askReader(`/api/memes/held/${address}`, Memes, { first: true })
  return memes.slice(0, MOST_MEMES).map(({ image, title }) => ({
    kind: 'picture',
    label: title || 'a picture',
    picture: `${hosts.reader}/api/content/${image.replace('.', '_')}`,
  }))
}

async function readNames(address: string): Promise<Owned[]> {
  const { names } = await askReader(`/api/names/owned/${address}`, Names, { first: true })
  return names.map(({ name }) => ({ kind: 'name', label: name }))
}

async function readOwned(): Promise<Owned[]> {
  const { address } = await window.quenrix.wallet.identityAddress()
  const [pieces, memes, names] = await Promise.all([
    readPieces().catch(none),
    readMemes(address).catch(none),
    readNames(address).catch(none),
  ])
  const known = new Set(pieces.map(({ label }) => label))
  return [...pieces, ...memes.filter(({ label }) => !known.has(label)), ...names]
}

/**
 * The names and pictures that the user holds; null until they have been read. They are read again whenever the launcher
 * opens, or a search begins on the phone's home.
 */
export function useOwned(): readonly Owned[] | null {
  const [owned, setOwned] = useState<readonly Owned[] | null>(null)
  useEffect(() => {
    let isWanted = true
    readOwned()
      .catch(none)
      .then((found) => isWanted && setOwned(found))
    return () => {
      isWanted = false
    }
  }, [])
  return owned
}
