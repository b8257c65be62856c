// Mail: signed letters between people, sealed on their way.
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import type { At } from '#common/open-app.ts'
import { shortPaymail } from '#common/texts/short-text.ts'
import { loadFaces } from '#people/faces.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { writingAt } from '#ui/controls/draft.ts'
import { Empty } from '#ui/empty.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { postNotification } from '#ui/notices/notices.ts'
import { useSigner } from '#ui/people/use-people.ts'
import { useAt } from '#ui/use-at.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useSteady } from '#ui/use-steady.ts'
import { type News, useToldWork, useWork } from '#ui/use-work.ts'
import { changeMailBox, fetchNewMail, markMailRead } from './boxes.ts'
import type { Letter } from './kept-letters.ts'
import { type Folder, LetterList } from './letter-list.tsx'
import { LetterView } from './letter-view.tsx'
import { isBlank, NEW_LETTER, outcomeText, ownMailAddress, recipientsIn, replyTo, type Writing } from './texts.ts'
import { useMailboxes } from './use-mailboxes.ts'
import { WriteLetter } from './write-letter.tsx'

const SENT_ID_LETTERS = 12

/** The letters that the user began and then left, each with the identity that was writing. At first, there are none. */
const NOTHING_BEGUN: { readonly begun: readonly { by: string; letter: Writing }[] } = { begun: [] }

export default function Mail({ at }: { at?: At | null }) {
  const owner = useOwner()
  const boxes = useMailboxes(owner?.address ?? null)
  const [folder, setFolder] = useState<Folder>('inbox')
  const [open, setOpen] = useState<Letter | null>(null)
  const [writing, setWriting] = useState<Writing | null>(null)
  const kept = writingAt('mail', NOTHING_BEGUN)
  /** The address of the identity that is writing. */
  const writer = useRef<string | null>(null)
  /** The open letter as it was last kept; null if it is not kept. */
  const keptOpen = useRef<Writing | null>(null)
  /** The last reply as it was before the user typed anything. */
  const untouchedReply = useRef<Writing | null>(null)
  const { tell, news, ...checking } = useToldWork()
  const sending = useWork(tell)
  const isShown = useIsShown()

  const check = () =>
    checking.run(async () => {
      if (!owner) return
      const found = await fetchNewMail(owner.address).then(
        ({ length }): News => ({ tone: 'good', text: length > 0 ? `${length} new` : 'Nothing new.' }),
        (error): News => ({ tone: 'bad', text: messageOf(error) }),
      )
      // Show no message if the window is closed by now. Mail also checks by itself when it opens, so the user may not
      // have asked.
      if (isShown()) tell(found)
    })
  const hasBegun = writing !== null && !isBlank(writing) && writing !== untouchedReply.current
  /** Keeps each version of the open letter in place of the one before, because the phone may end the app at any time. */
  const keepOpen = useEffectEvent(() => {
    const by = writer.current
    const others = kept.now().begun.filter(({ letter }) => letter !== keptOpen.current && letter !== writing)
    const isKept = by !== null && writing !== null && hasBegun
    keptOpen.current = isKept ? writing : null
    kept.change({ begun: isKept ? [...others, { by, letter: writing }] : others })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change makes a new version.
  useEffect(keepOpen, [writing])
  /** Closes the open letter if it was still being sent when Mail was closed, and has gone out now. */
  const onKept = useEffectEvent(() => {
    const isGone = !kept.now().begun.some(({ letter }) => letter === writing)
    if (writing && writing === keptOpen.current && isGone) setWriting(null)
  })
  useEffect(() => kept.subscribe(() => onKept()), [kept])
  /** Leaves the open letter among those that are kept. */
  const putAside = () => {
    keptOpen.current = null
  }
  /** The last letter that this identity began and left. Once it is open, its next version takes its place. */
  const lastBegun = (isWanted: (letter: Writing) => boolean = () => true): Writing | undefined =>
    kept.now().begun.findLast(({ by, letter }) => by === writer.current && isWanted(letter))?.letter
  const onOwner = useEffectEvent(() => {
    setOpen(null)
    if (owner && owner.address !== writer.current) {
      // Put the letter that is being written aside. It may quote letters to the earlier identity, so the new identity
      // must not send it.
      const isSwitched = writer.current !== null
      writer.current = owner.address
      if (isSwitched) {
        putAside()
        setWriting(null)
      } else if (writing === NEW_LETTER) {
        // The user pressed "Write" before it was known whose letters to look for.
        setWriting(lastBegun() ?? NEW_LETTER)
      }
    }
    check()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each identity has boxes of its own.
  useLayoutEffect(onOwner, [owner?.address])

  const calls = useSteady({
    /** Called when a letter was sent. Closes the letter, or leaves it open for the people whom it did not reach. */
    leave: (sent: Writing, missed: readonly string[]) => {
      const rest = missed.length > 0 ? { ...sent, to: missed.join(', ') } : null
      kept.change({
        begun: kept.now().begun.flatMap((one) => {
          if (one.letter !== sent) return [one]
          return rest ? [{ ...one, letter: rest }] : []
        }),
      })
      if (writing !== sent) return
      setWriting(rest)
      // After a new letter, show the sent letters. After a reply, the letter that was answered is still open.
      if (!rest && !open) setFolder('sent')
    },
  })
  const send = () =>
    sending.run(async () => {
      if (!owner || !writing) return
      const { to, ...letter } = writing
      // Somebody may have taken a name of two words since the list was read.
      if (to.includes(' ')) await loadFaces(true)
      const { sent, failed, mail } = await window.quenrix.mail.send({
        ...letter,
        to: recipientsIn(to),
        from: owner.mail ?? (await ownMailAddress(owner.address)),
        reader: hosts.reader,
      })
      calls.leave(
        writing,
        failed.map(({ to: who }) => who),
      )
      const id = `sent-${mail.t}-${mail.sig.slice(0, SENT_ID_LETTERS)}`
      const isKept =
        sent.length === 0 ||
        (await changeMailBox(owner.address, 'sent', (letters) => [
          { id, mail, verified: true, out: true },
          // A letter that is sent again replaces its earlier copy.
          ...letters.filter((letter) => letter.id !== id),
        ]))
      const text = outcomeText(sent, failed) + (isKept ? '' : ' This device has no room to keep a copy.')
      tell({ tone: failed.length > 0 || !isKept ? 'bad' : 'good', text })
      // Users who have closed the window think that the letter arrived, so notify them.
      if (failed.length > 0 && !isShown())
        postNotification({
          app: 'mail',
          key: `${id}:${now()}`,
          title: `Your letter did not reach ${failed.map(({ to: who }) => shortPaymail(who)).join(', ')}`,
          body: text,
        })
    })

  /** Goes to another page. Clears the message, and keeps a letter that the user has begun. */
  const go = (letter: Letter | null, next: Writing | null = null) => {
    tell(null)
    putAside()
    setWriting(next)
    setOpen(letter)
  }
  const write = () => {
    if (writing) return
    go(null, lastBegun() ?? NEW_LETTER)
  }
  const answer = (letter: Letter) => {
    const before = lastBegun(({ inReplyTo }) => inReplyTo === letter.id)
    untouchedReply.current = replyTo(letter)
    go(letter, before ?? untouchedReply.current)
  }
  const cancel = () => {
    go(open)
    if (hasBegun && !sending.busy) tell({ tone: 'good', text: 'Your letter is saved: Write opens it again.' })
  }
  const openLetter = (letter: Letter) => {
    go(letter)
    if (owner) void markMailRead(owner.address, letter.id).catch(() => {})
  }

  /** The id of the letter that a pressed notification leads to. The letter itself may arrive later. */
  const [wanted, want] = useState<string | null>(null)
  useAt(at, want)
  const onWanted = useEffectEvent(() => {
    const letter = boxes?.inbox.find(({ id }) => id === wanted)
    if (!letter) return
    want(null)
    // Don't interrupt the user's writing: the new letter waits in the list.
    if (writing) return
    setFolder('inbox')
    openLetter(letter)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the letter may arrive after the user asked for it.
  useEffect(onWanted, [wanted, boxes?.inbox])

  const folderName = folder === 'sent' ? 'Sent' : 'Inbox'
  const top = writing
    ? { title: 'New letter', back: 'Cancel', onBack: cancel }
    : open
      ? { title: folderName, back: folderName, onBack: () => go(null) }
      : { title: 'Mail' }
  return (
    <>
      <AppTop
        {...top}
        tools={
          !writing && (
            <IconButton label="Check" title="Check for new mail" aria-busy={checking.busy} onClick={check}>
              <Icon name="resync" size={20} />
            </IconButton>
          )
        }
      />
      <Columns
        here={writing || open ? 'middle' : 'side'}
        opened={writing ? 'new' : (open?.id ?? null)}
        side={
          <LetterList
            address={owner?.mail ?? null}
            folder={folder}
            onFolder={(next) => {
              setFolder(next)
              go(null)
            }}
            letters={boxes?.[folder] ?? null}
            unread={boxes?.inbox.filter(({ read }) => read === false).length ?? 0}
            open={open?.id ?? null}
            onOpen={openLetter}
            onWrite={write}
          />
        }
        middle={
          writing ? (
            <WriteLetter letter={writing} onChange={setWriting} busy={sending.busy} onSend={send} />
          ) : open ? (
            <LetterView letter={open} onReply={() => answer(open)} />
          ) : boxes?.[folder].length === 0 ? (
            <Empty title="Write a letter" text="To a name, a $handle or a #number." />
          ) : (
            <Empty title="Choose a letter" text="Or write one: to a name, a $handle or a #number." />
          )
        }
      />
      <Told {...news} />
    </>
  )
}

interface Owner {
  address: string
  /** "ada@wallet.example"; null until the network has named it. The letters on this device are shown before that. */
  mail: string | null
}

/** The identity in front, whose boxes are shown. */
function useOwner(): Owner | null {
  const signer = useSigner()
  const [owner, setOwner] = useState<Owner | null>(null)
  useEffect(() => {
    let here = true
    const find = async () => {
      setOwner(null)
      // Letters are sealed for the wallet's own identity, so use that one even if the user signs with another account.
      const { address } = await window.quenrix.wallet.identityAddress()
      if (here) setOwner({ address, mail: null })
      const mail = await ownMailAddress(address)
      if (here) setOwner({ address, mail })
    }
    if (signer) find().catch(() => {})
    return () => {
      here = false
    }
  }, [signer])
  return owner
}
