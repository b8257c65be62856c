/*
 * Offers the actions that suit a piece: install, wallpaper, play, open, send and sell. Actions
 * that wait for a wallet or a network run through the shared work object, whose current doing also
 * drives the labels and disabled states of the buttons. Sending takes two steps, a lookup and then
 * a question, while selling lists the piece as soon as the form is submitted. After a send or a
 * listing the news is told first, and then onDone lets the owner close the sheet.
 */
import { type FormEvent, useState } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountOf, SATS } from '#common/texts/typed-amount.ts'
import { addressMeant } from '#people/address-meant.ts'
import { fetchTodSource, installTod, listInstalledTods, parseTod } from '#people/sites/tods.ts'
import { mediaKindOf } from '#pieces/facts/content.ts'
import { listPiece } from '#pieces/listings/sell.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { loadLook, saveLook } from '#ui/look/look.ts'
import { AddressText } from '#ui/money/address-text.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { openPlayerApp } from '#ui/player/open-player.ts'
import { playItem } from '#ui/player/player.ts'
import { isAtHand, type LibraryItem, toPlayerItem } from '../data/items.ts'
import type { Doing } from '../data/news.ts'
import styles from './piece.module.css'
import { fileUrlOf } from './piece-viewer.tsx'

interface ActionsProps {
  item: LibraryItem
  work: Doing
  onDone: () => void
}

/** What can be done with a piece. Actions that change the wallet run one at a time. */
export const PieceActions = (props: ActionsProps) => (
  <>
    <div className={styles.chips}>
      {props.item.folder === 'tods' && !props.item.coming && <Install {...props} />}
      <Wallpaper item={props.item} />
      {mediaKindOf(props.item.contentType) === 'video' && <VideoKeys {...props} />}
      <Pill onClick={() => openExternalUrl(fileUrlOf(props.item))}>Open the bytes</Pill>
      <Pill onClick={() => openExternalUrl(explorerTxUrl(props.item.key.split('_')[0] ?? ''))}>On chain</Pill>
    </div>
    {isAtHand(props.item) && <Send {...props} />}
    {isAtHand(props.item) && props.item.folder !== 'tods' && <Sell {...props} />}
  </>
)

/**
 * Offers two ways to play a video: in the Player, which closes this sheet first, or as sound only,
 * which leaves the sheet open.
 */
function VideoKeys({ item, onDone }: ActionsProps) {
  return (
    <>
      <Pill
        onClick={() => {
          onDone()
          openPlayerApp(toPlayerItem(item))
        }}
      >
        Open in the Player
      </Pill>
      <Pill
        title="Its sound goes on while you use the rest of the machine"
        onClick={() => playItem(toPlayerItem(item))}
      >
        ♪ Sound in the background
      </Pill>
    </>
  )
}

function Wallpaper({ item }: { item: LibraryItem }) {
  // Starts as false on each mount. It records that the button was pressed here, not what the saved
  // look holds.
  const [isWall, setIsWall] = useState(false)
  // Private pieces are left out along with everything that is not a picture.
  if (mediaKindOf(item.contentType) !== 'image' || item.fields?.scope === 'private') return null
  // Use the file's address on the network. A blob address is gone when the page is closed.
  const url = item.urls().find((address) => !address.startsWith('blob:'))
  return (
    <Pill
      pressed={isWall}
      onClick={() => {
        // If the piece has only blob addresses, there is nothing lasting to save, so the look
        // stays as it is.
        if (!url) return
        // The saved look is loaded at the moment of the press and spread first, so its other
        // settings are kept and only the wall is replaced.
        saveLook({ ...loadLook(), wall: { kind: 'held', url, name: item.name } })
        setIsWall(true)
      }}
    >
      {isWall ? 'It is your wallpaper' : 'Use as wallpaper'}
    </Pill>
  )
}

function Install({ item, work }: ActionsProps) {
  // The fallback uses || so that an empty name in the fields also gives way to the piece's own
  // name.
  const name = item.fields?.name || item.name
  // The list of installed tods is read once, on mount. After that only a finished install changes
  // the answer.
  const [isThere, setIsThere] = useState(() => listInstalledTods().some((tod) => tod.name === name))
  if (isThere) return <span className={styles.line}>on this desktop</span>
  // Fetching and parsing come before installing. If either throws, nothing is installed, nothing
  // is announced and the button stays.
  const install = async () => {
    const { text } = await fetchTodSource(item.origin, hosts.reader)
    const tod = parseTod(text)
    installTod(tod, item.origin)
    // Announced after installTod, so that listeners who read the list again find the new entry in
    // it.
    announce('quenrix:tods-changed')
    setIsThere(true)
    work.tell({ tone: 'good', text: `${tod.title || tod.name} is on the desktop now` })
  }
  return (
    <Pill disabled={work.doing !== null} onClick={() => work.run('install', install)}>
      {work.doing === 'install' ? 'Fetching…' : 'Install on this desktop'}
    </Pill>
  )
}

/**
 * The form only looks up the address. The piece leaves the wallet after the user says yes to the
 * question that shows the address in full.
 */
function Send({ item, work, onDone }: ActionsProps) {
  const [to, setTo] = useState('')
  /** The address that was found, and the name that it was found by. The field may say something else by now. */
  const [found, setFound] = useState<{ name: string; address: string } | null>(null)
  const isSending = work.doing === 'send'
  const find = (event: FormEvent) => {
    event.preventDefault()
    // The name is taken before the wait and stored with its address, so typing during the lookup
    // cannot pair one person's name with another's address.
    const name = to.trim()
    work.run('find', async () => setFound({ name, address: await addressMeant(name) }))
  }
  // Uses the pair from the question and does no second lookup, so the piece goes to the address
  // that the user saw.
  const send = ({ name, address }: { name: string; address: string }) =>
    work.run('send', async () => {
      try {
        // Sends by the key, which says where the piece is now, and not by the origin, which says
        // where it was made.
        const { txid } = await window.quenrix.wallet.sendAsset(item.key, address)
        work.tell({ tone: 'good', text: `${item.name} is on its way to ${name}.`, txid })
        onDone()
      } finally {
        // The question closes after a failure too. Another try then starts with a new lookup.
        setFound(null)
      }
    })
  // When the typed text is the address itself, the question says "this address", as the address is
  // written out below it. For $al it reads "Send Owl to $al?".
  return (
    <form className={styles.form} onSubmit={find}>
      <Field
        label="Send it to"
        placeholder="$name, #number or address"
        autoComplete="off"
        value={to}
        onChange={setTo}
      />
      <Button type="submit" busy={work.doing === 'find'} disabled={work.doing === null && to.trim() === ''}>
        Send it
      </Button>
      {found && (
        <Ask
          question={`Send ${item.name} to ${found.name === found.address ? 'this address' : found.name}?`}
          line={<AddressText address={found.address} whole />}
          yes={isSending ? 'Sending…' : 'Send it'}
          busy={isSending}
          onYes={() => send(found)}
          onClose={() => setFound(null)}
        />
      )}
    </form>
  )
}

/**
 * There is no second question here: submitting the form starts the listing.
 */
function Sell({ item, work, onDone }: ActionsProps) {
  const [typed, setTyped] = useState('')
  const sell = async () => {
    // The typed text is turned into satoshis before anything is listed. If amountOf throws,
    // listPiece is not reached.
    const price = amountOf(typed, SATS, { missing: 'Name a price in satoshis.' })
    // The mint number goes along if the piece has one, and is undefined otherwise.
    const { txid } = await listPiece({ outpoint: item.key, name: item.name, price, number: item.ordinal?.mintNumber })
    const text = `Listed for ${groupDigits(price)} sats. Anyone can buy it now, here or on any 1Sat market; take it back any time under For sale.`
    work.tell({ tone: 'good', text, txid })
    onDone()
  }
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault()
        work.run('sell', sell)
      }}
    >
      <PriceField label="Sell it for" placeholder="price in sats" unit={SATS} value={typed} onChange={setTyped} />
      <Button type="submit" busy={work.doing === 'sell'} disabled={work.doing === null && typed === ''}>
        {work.doing === 'sell' ? 'Listing…' : 'Sell'}
      </Button>
      <p className={styles.line}>You get 100% of the price.</p>
    </form>
  )
}
