/*
 * Lets the user pick a picture for a post from a list. readLibrary joins the user's public
 * pictures with the memes they hold, or with those of the network if there are none, and Library
 * passes the reference of the pressed one to onPick. A source that fails counts as empty, so the
 * others can still be shown.
 */
import { listOf, maybe, or, record, text } from '#common/shape.ts'
import { listPictures } from '#people/pictures/own-pictures.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Notice } from '#ui/notice.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from '../image-board.module.css'
import { readBoardAnswer } from '../say.ts'

/**
 * A meme may lack an image and a title; a missing title becomes an empty text.
 */
const Memes = record({ memes: listOf(record({ txid: text, image: maybe(text), title: or(text, '') })) })

interface Piece {
  image: string
  title: string
  own: boolean
}

/** Reads the user's own public pictures and memes. A user who holds no memes gets those of the network instead. */
async function readLibrary(address: string): Promise<Piece[]> {
  const memes = async (path: string, own: boolean): Promise<Piece[]> => {
    // Because a failure gives an empty list, a failed read of the held memes also leads to the
    // memes of the network.
    const { memes: found } = await readBoardAnswer(path, Memes).catch(() => ({ memes: [] }))
    // A meme without an image is referred to by its own txid.
    return found.map(({ txid, image, title }) => ({ image: image ?? txid, title, own }))
  }
  const pictures = await listPictures(address).catch(() => [])
  const own = pictures.filter(({ scope }) => scope === 'public')
  // Awaited before the list is built, because its length decides whether the memes of the network
  // are requested at all.
  const held = await memes(`/memes/held/${encodeURIComponent(address)}`, true)
  return [
    ...own.map(({ outpoint, name }) => ({ image: outpoint, title: name, own: true })),
    ...(held.length > 0 ? held : await memes('/memes?limit=200', false)),
  ]
}

interface LibraryProps {
  address: string | null
  /**
   * Only adds the warning about tracing; a picture can still be picked.
   */
  anon: boolean
  onPick: (image: string) => void
  onClose: () => void
}

export function Library({ address, anon, onPick, onClose }: LibraryProps) {
  const pieces = useRead(address, readLibrary)
  return (
    <Sheet title="Your library" onClose={onClose}>
      {anon && (
        <Notice tone="warn">
          A picture that you hold can be traced to you on chain, even on a post without a name.
        </Notice>
      )}
      <ReadView read={pieces} empty="Nothing in your library yet.">
        {(list) => (
          <ul className={styles.library}>
            {list.map(({ image, title }) => (
              <li key={image}>
                <button type="button" title={title} onClick={() => onPick(image)}>
                  <StrangersPicture src={postPictureUrl(image) ?? ''} alt="" loading="lazy" />
                  <small>{title}</small>
                </button>
              </li>
            ))}
          </ul>
        )}
      </ReadView>
    </Sheet>
  )
}
