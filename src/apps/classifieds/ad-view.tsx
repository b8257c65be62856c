/*
 * Shows one ad with its pictures, price, poster and remaining days. A reader who is not the author
 * gets it inside a `Thread`, so that they can answer below it; the author gets a plain page with
 * buttons to edit and delete. Both layouts share the same content. The only state here is whether
 * the question before deleting is open, and the actual editing and deleting are done by the
 * caller.
 */
import { useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { marketPictureUrl } from '#people/pictures/references.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import type { Work } from '#ui/use-work.ts'
import { ageText, categoryLabel, type Listing, placeOf, posterLabel, priceText } from './ads.ts'
import styles from './classifieds.module.css'
import { Thread } from './thread.tsx'

interface AdViewProps {
  ad: Listing
  /**
   * The user's own address, or null without an identity. With null there are neither the author's
   * buttons nor a reply box.
   */
  me: string | null
  work: Work
  onEdit: () => void
  onDelete: () => void
}

export function AdView({ ad, me, work, onEdit, onDelete }: AdViewProps) {
  const [deleting, setDeleting] = useState(false)
  const { title, body, category, ts, expires, imgs, author_addr, poster, txid } = ad
  const label = posterLabel(ad)
  const price = priceText(ad)
  const place = placeOf(ad)
  // Anonymity is checked first, so an anonymous ad gets no check mark even if its poster has a
  // number. The comparison with undefined lets the number 0 count as a number.
  const proof = poster?.anon ? ' (anonymous)' : poster?.number !== undefined ? ' ✓' : ''
  // Counts full days only: 36 hours left shows as 1d. An ad past its end gives a negative number,
  // which is raised to 0.
  const days = Math.max(0, Math.floor((expires - unixNow()) / 86_400))
  // A reference without an address becomes an empty list, which `flatMap` drops, so no broken
  // picture is drawn for it.
  const pictures = imgs.flatMap((reference) => marketPictureUrl(reference) ?? [])
  // An ad without an author's address is nobody's own, whoever looks at it.
  const own = me !== null && author_addr === me
  const content = (
    <>
      <header className={styles.ad}>
        <h2>
          {title}
          {price && <span>: {price}</span>}
          {place && <small> ({place})</small>}
        </h2>
        <p>
          posted {ageText(ts)} ago · {categoryLabel(category)} · by {label}
          {proof} · expires in {days}d
        </p>
      </header>
      {pictures.map((address) => (
        <StrangersPicture key={address} className={styles.view} src={address} alt="" loading="lazy" />
      ))}
      <p className={styles.body}>{body}</p>
      <p className={styles.links}>
        <Pill onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}>on chain</Pill>
        {own && (
          <>
            <Pill disabled={work.busy} onClick={onEdit}>
              edit
            </Pill>
            <Pill disabled={work.busy} onClick={() => setDeleting(true)}>
              delete
            </Pill>
          </>
        )}
      </p>
      {own && <p className={styles.quiet}>this is your post. replies arrive in Chat.</p>}
      {deleting && (
        <Ask
          danger
          question="Take this ad down?"
          line="It stops showing everywhere."
          yes="Take it down"
          onYes={() => {
            // Closes the question first, because `onDelete` only starts the work and this view can
            // stay on the screen until the network answers.
            setDeleting(false)
            onDelete()
          }}
          onClose={() => setDeleting(false)}
        />
      )}
    </>
  )
  // A thread needs an address at both ends and makes no sense with oneself, so these three cases
  // get the page alone.
  if (own || !author_addr || !me) return <Page label={title}>{content}</Page>
  return (
    <Thread
      who={author_addr}
      me={me}
      name={label}
      hidden={poster?.anon === true}
      since={ts}
      placeholder="is this still available?"
    >
      {content}
      <h3>reply to this post</h3>
      <p className={styles.quiet}>
        a private message to the poster, from your wallet. They see it on any reader and in their wallet's Chat.
      </p>
      <p className={styles.quiet}>
        Don't pay for anything that you haven't seen, not even a deposit: a payment can't be taken back.
      </p>
    </Thread>
  )
}
