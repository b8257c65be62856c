import { type ReactNode, useState } from 'react'
import { timeOrDay } from '#common/texts/ages.ts'
import { Icon } from '#ui/icon.tsx'
import { Face } from '#ui/people/face.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { Speech } from '#ui/people/speech.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { type Line, shortAddress } from './line.ts'
import styles from './said.module.css'

interface SaidProps {
  line: Line
  /**
   * Whether the same person wrote the message above this one a short time before. Their name and face are then not
   * shown again.
   */
  follows: boolean
  /** Set this in every room except the general one. The messages then stand in bubbles. */
  sealed?: boolean
  /**
   * Set this while the user has not written in this room. The sender's picture is then only shown if it is on chain: a
   * server of their own could tell them that the user is reading.
   */
  quiet?: boolean
  /** Opens a conversation with the sender. */
  onName?: (address: string) => void
  onPicture: (src: string) => void
  children?: ReactNode
}

/** One message, in any room. */
export function Said({ line, follows, sealed = false, quiet = false, onName, onPicture, children }: SaidProps) {
  const { from, pic, ring, own, words, pics, flag } = line
  const person = usePerson(from)
  // The message may have come before the list of names, so look for a name here, too.
  const who = line.who === shortAddress(from) ? (person?.name ?? line.who) : line.who
  // Without a picture, the face is the first letter of a name, and "you" is not a name.
  const called = own ? (person?.name ?? who) : who
  const name =
    onName && from && !own ? (
      <button type="button" title={`Message ${who} in Varnok`} className={styles.name} onClick={() => onName(from)}>
        {who}
      </button>
    ) : (
      <span className={own ? styles.own : undefined}>{who}</span>
    )
  const head = !follows && {
    name,
    at: (
      <>
        {flag && <Flag key={flag.src} {...flag} />} {timeOrDay(line.ts)}
      </>
    ),
    ...(!(sealed && own) && {
      face: pic ? (
        <Face pic={pic} name={called} who={from} ring={ring} quiet={quiet} />
      ) : (
        <KnownFace address={from} name={called} quiet={quiet} />
      ),
    }),
  }
  return (
    <Speech {...head} sealed={sealed} own={sealed && own}>
      {words === null ? (
        <span className={styles.closed}>
          <Icon name="lock" size={14} /> sealed: this wallet does not hold its key yet
        </span>
      ) : (
        words && <p className={styles.words}>{words}</p>
      )}
      {pics.map((src) => (
        <Picture key={src} src={src} onPicture={onPicture} />
      ))}
      {children}
    </Speech>
  )
}

function Flag({ src, name }: { src: string; name: string }) {
  const [broken, setBroken] = useState(false)
  if (broken) return null
  return <StrangersPicture src={src} alt={name} title={name} className={styles.flag} onError={() => setBroken(true)} />
}

function Picture({ src, onPicture }: { src: string; onPicture: (src: string) => void }) {
  const [broken, setBroken] = useState(false)
  if (broken) {
    return (
      <span className={styles.closed}>
        <Icon name="picture" size={14} /> the picture could not be shown
      </span>
    )
  }
  return (
    <button type="button" title="See it bigger" className={styles.picture} onClick={() => onPicture(src)}>
      <StrangersPicture src={src} alt="" loading="lazy" referrerPolicy="no-referrer" onError={() => setBroken(true)} />
    </button>
  )
}
