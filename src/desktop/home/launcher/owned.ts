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

const MOST_PICTURES = 40
const Memes = record({ memes: listOf(record({ image: text, title: maybe(text) })) })
const Names = record({ names: listOf(record({ name: text })) })

const none = () => []

async function readPictures(address: string): Promise<Owned[]> {
  const { memes } = await askReader(`/api/memes/held/${address}`, Memes, { first: true })
  return memes.slice(0, MOST_PICTURES).map(({ image, title }) => ({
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
  return (await Promise.all([readPictures(address).catch(none), readNames(address).catch(none)])).flat()
}

/** Null until they are read; read anew whenever somebody begins to search. */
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
