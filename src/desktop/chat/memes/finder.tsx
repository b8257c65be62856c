import { useEffect, useState } from 'react'
import { pause } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { findMemes, type MemeEntry, type MemePick, memeTags } from '#people/chat/memes/library.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { MemeAdder } from './adder.tsx'
import styles from './memes.module.css'
import { pickOf } from './pick.ts'

const TYPING_MS = 300
const TAGS = 10

interface MemeFinderProps {
  /** The user's identity address; "" while it is not known. */
  me: string
  /** Where a meme is sent once it is picked: "the general chat". */
  to: string
  onPick: (meme: MemePick) => void
}

/** The library of memes. The user can search it by words or by a tag, and add a meme. */
export function MemeFinder({ me, to, onPick }: MemeFinderProps) {
  const [query, setQuery] = useState('')
  const [tag, setTag] = useState<string | null>(null)
  const [adding, setAdding] = useState(false)
  const tags = useTags()
  // What was found stays in sight while the next search runs.
  const found = useRead(
    'memes',
    async (_, signal) => {
      if (query.trim()) await pause(TYPING_MS, signal)
      return findMemes(query, tag).catch((error) => {
        throw new Error(`The library could not be read just now: ${messageOf(error)}`)
      })
    },
    { version: `${tag ?? ''} ${query.trim()}` },
  )

  if (adding) return <MemeAdder me={me} onPick={onPick} onDone={() => setAdding(false)} />
  return (
    <>
      <Page label="Memes">
        <div className={styles.find}>
          <Search label="Find a meme" placeholder="Find a meme: a word or a tag" value={query} onChange={setQuery} />
          {/* biome-ignore lint/a11y/useSemanticElements: no form, and nothing to group visibly. */}
          <div role="group" aria-label="Tags" className={styles.tags}>
            <Pill
              title="Put a picture of yours in the library, for everyone"
              className={styles.add ?? ''}
              onClick={() => setAdding(true)}
            >
              <Icon name="add" size={16} />
              Add a meme
            </Pill>
            {tags.map((one) => (
              <Pill key={one} pressed={one === tag} onClick={() => setTag(one === tag ? null : one)}>
                {one}
              </Pill>
            ))}
          </div>
        </div>
        <ReadView
          read={found}
          loading="Reading the library…"
          empty={
            query.trim() || tag
              ? 'Nothing by that. Try another word, or add it.'
              : 'The library is empty. Add the first.'
          }
        >
          {(memes) => (
            <ul aria-label="Memes" className={styles.memes}>
              {memes.map((meme) => (
                <MemeTile key={meme.txid} meme={meme} onPick={onPick} />
              ))}
            </ul>
          )}
        </ReadView>
      </Page>
      <Foot>
        <small>A meme pressed goes into the line you type in, to send to {to}.</small>
      </Foot>
    </>
  )
}

function MemeTile({ meme, onPick }: { meme: MemeEntry; onPick: (meme: MemePick) => void }) {
  const [broken, setBroken] = useState(false)
  const pick = pickOf(meme)
  const name = meme.title || 'a meme'
  return (
    <li>
      <button type="button" title={`${name}: put it in the line you type in`} onClick={() => pick && onPick(pick)}>
        {pick?.src && !broken ? (
          <StrangersPicture
            src={pick.src}
            alt={name}
            loading="lazy"
            referrerPolicy="no-referrer"
            onError={() => setBroken(true)}
          />
        ) : (
          <span>{name}</span>
        )}
      </button>
    </li>
  )
}

/** Reads the most common tags. If that fails, there are none. */
function useTags(): readonly string[] {
  const [tags, setTags] = useState<readonly string[]>([])
  useEffect(() => {
    let here = true
    memeTags(TAGS).then(
      (found) => here && setTags(found),
      () => {},
    )
    return () => {
      here = false
    }
  }, [])
  return tags
}
