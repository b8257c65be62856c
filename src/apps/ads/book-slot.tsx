/*
 * Lets the user compose an ad and book minutes for it. The rates, the sites and whether this
 * identity pays nothing are read first, and the form shows once they are known. What the user
 * enters lives in a draft, and the size of the chosen shape decides how the picture is prepared. A
 * press hands the form, the picture and the rates on screen to `book`, which answers with a
 * payment or with new rates. New rates cause another read, so that the next press agrees to the
 * new price.
 */
import { useEffect, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { counted } from '#common/texts/numbers.ts'
import { amountIn } from '#common/texts/typed-amount.ts'
import { alreadyPaid } from '#people/paying/pay-once.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { isSponsorFree } from '#people/reader/sponsor.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, Select } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Options } from '#ui/controls/options.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useIdentity } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import styles from './ads.module.css'
import { type BookingForm, book, missingIn } from './book.ts'
import { prepareAdPicture, sponsoredMax } from './picture.ts'
import {
  costOf,
  MINUTES,
  ownersPart,
  type Rates,
  readRates,
  readSites,
  SHAPE_IDS,
  SHAPES,
  type Site,
  WHOLE_NETWORK,
} from './rates.ts'

/**
 * Reads the three side by side. If one of them fails, the whole read fails, so the form doesn't
 * open with rates but no sites, for instance.
 */
const readDesk = async (address: string) => {
  const [rates, sites, free] = await Promise.all([readRates(), readSites(), isSponsorFree(address)])
  return { rates, sites, free }
}

export function BookSlot({ onBooked }: { onBooked: () => void }) {
  const desk = useRead(useIdentity(), readDesk)
  return (
    <ReadView read={desk} loading="Reading the rates…" empty="There are no slots to book.">
      {(known) => <Form {...known} onBooked={onBooked} again={desk.again} />}
    </ReadView>
  )
}

/**
 * What the draft holds. The minutes are in it twice: as typed text for the field, and as the
 * number in `form` that the price and the booking use.
 */
interface Written {
  form: BookingForm
  /** As typed. */
  minutes: string
  file: File | null
}

interface FormProps {
  rates: Rates
  sites: readonly Site[]
  free: boolean
  onBooked: () => void
  again: () => void
}

function Form({ rates, sites, free, onBooked, again }: FormProps) {
  // A new draft begins with the first of `SHAPE_IDS` that has a rate, not with a disabled option.
  // If no shape has one, it is the banner, and no picture is prepared, as there is no size for it.
  const first = SHAPE_IDS.find((id) => rates.rates.has(id)) ?? 'banner'
  const draft = writingAt<Written>('ads', {
    form: { shape: first, where: '', url: '', alt: '', html: '', minutes: 60 },
    minutes: '60',
    file: null,
  })
  const written = useDraft(draft)
  const { form, minutes, file } = written
  // What `book` is doing now, as the label of the button; null brings back the usual label.
  const [step, setStep] = useState<string | null>(null)
  /** Whether the section about an interactive piece is open at first: the draft may already name a piece. */
  const [hasPiece] = useState(form.html !== '')
  const { tell, news, ...work } = useToldWork()
  const size = rates.rates.get(form.shape)
  const { picture, preview, error } = usePrepared(file, size?.w ?? 0, size?.h ?? 0)
  // Builds on the draft as it is at the moment of the call, not on the `form` of this render.
  // Otherwise, the second of two changes before the next render would undo the first.
  const change = (fields: Partial<BookingForm>) => draft.change({ form: { ...draft.now().form, ...fields } })

  const choose = (chosen: File) => {
    draft.change({ file: chosen })
    tell(null)
  }

  const price = costOf(rates, form.shape, form.minutes)
  const usd = useBsvPrice()?.usd
  const board = rates.boards.find(({ slug }) => slug === form.where)
  // Set only if the picture is bigger than what the network pays for. The wallet then pays for the
  // picture on top of the price, so a fee is read for its size.
  const ownPicture = picture && picture.size > sponsoredMax(free) ? picture : null
  const fee = useRead(ownPicture?.size ?? null, readOwnFee)
  const missing = missingIn(form, picture)
  const submit = () =>
    work.run(async () => {
      if (!picture) return
      try {
        const booked = await book(form, picture, rates, sites, setStep)
        if ('changed' in booked) {
          const now = formatBsv(costOf(booked.changed, form.shape, form.minutes))
          // `book` compares the price with the `rates` that this form passes. With the old ones,
          // the next press would be answered with `changed` once more.
          again()
          return tell({
            tone: 'bad',
            text: `The price has changed: it is ${now} BSV now. Nothing was paid. Press again to book at that price.`,
          })
        }
        // Reached only with a payment: if `book` throws, or the price has changed, the draft keeps
        // what the user wrote. `written` is what it held at the press, which is what was booked.
        draft.done(written)
        const minutes = `${counted(form.minutes, 'minute')} of ${form.shape}`
        tell({ tone: 'good', text: booked.isFromBefore ? alreadyPaid(`Your ${minutes}`) : `Booked: ${minutes}.` })
        onBooked()
      } finally {
        // Runs on each way out, also for a changed price or an error, so the button doesn't stay
        // on the last step.
        setStep(null)
      }
    })

  return (
    <>
      <Page column label="Book a slot">
        <Options
          brief
          label="Shape"
          value={form.shape}
          onChange={(shape) => change({ shape })}
          options={SHAPE_IDS.map((id) => ({
            id,
            title: SHAPES[id].name,
            note: SHAPES[id].note,
            disabled: !rates.rates.has(id),
          }))}
        />
        <div className={styles.picture}>
          <FileButton
            accept="image/*"
            disabled={work.busy}
            className={preview ? styles.filled : styles.frame}
            onFile={choose}
          >
            <span style={{ aspectRatio: size ? `${size.w} / ${size.h}` : undefined }}>
              {preview ? (
                <img src={preview} alt="Your picture, as it will show" />
              ) : (
                <>
                  <Icon name="picture" size={18} /> Choose the picture (a moving GIF is fine)
                </>
              )}
            </span>
            {preview && 'Choose another picture'}
          </FileButton>
          {picture && (
            <small>
              {Math.round(picture.size / 1024)} KB{ownPicture && ': this wallet pays to put it on chain'}
            </small>
          )}
          {error && <small role="alert">{error}</small>}
        </div>
        <Select
          label="Where"
          value={form.where}
          onChange={(where) => change({ where })}
          options={[
            ['', 'Every board on this site'],
            ...(sites.length > 0 ? [[WHOLE_NETWORK, 'The whole network (every site that takes ads)'] as const] : []),
            ...rates.boards.map(
              ({ slug, name }) =>
                [slug, `/${slug}/ ${name} (${Math.round(rates.shares.boardOwner * 100)}% to its owner)`] as const,
            ),
          ]}
        />
        <Field
          label="Where a click goes"
          type="url"
          placeholder="https://example.com"
          value={form.url}
          onChange={(url) => change({ url })}
        />
        <Field
          label="What it says, for people who cannot see it"
          maxLength={140}
          value={form.alt}
          onChange={(alt) => change({ alt })}
        />
        <AmountField
          label="Minutes"
          unit={MINUTES}
          value={minutes}
          onChange={(value) => {
            // The text is kept as typed, apart from the number: a number written back into the
            // field could change what the user is in the middle of typing.
            draft.change({ minutes: value })
            change({ minutes: Number(amountIn(value, MINUTES)) })
          }}
        />
        <div>
          <Details name="An interactive piece, if you like" open={hasPiece}>
            <Field
              mono
              hideLabel
              label="An interactive piece, if you like"
              placeholder="txid_0"
              hint="the outpoint of an on-chain HTML piece to play in the slot; the picture shows where a page cannot run it"
              value={form.html}
              onChange={(html) => change({ html })}
            />
          </Details>
          <Details>
            Buy a slot for a number of minutes: you pay for time shown, and you get exactly that, with no price per view
            or per click. Everyone booked into a slot takes a minute in turn, so your minutes are yours however long the
            line is.
          </Details>
        </div>
      </Page>
      <Told {...news} />
      <Foot
        help={
          <>
            {missing}
            {missing && <br />}
            {free
              ? `Free for ${counted(form.minutes, 'minute')}: #0, #1 and #2 pay for nothing, the picture included`
              : [
                  `${counted(form.minutes, 'minute')} · ${formatBsv(size?.satsPerMinute ?? 0)} BSV a minute`,
                  usd && `${formatUsd((price / SATS_PER_BSV) * usd)} in all`,
                  board && `${formatBsv(ownersPart(rates, price))} BSV of it to /${board.slug}/'s owner`,
                  ownPicture && `the picture (${(ownPicture.size / 1e6).toFixed(1)} MB) is paid by this wallet`,
                  fee.data && `about ${formatBsv(fee.data)} BSV more`,
                ]
                  .filter(Boolean)
                  .join(' · ')}
          </>
        }
      >
        <Button wide kind="main" busy={work.busy} disabled={missing !== null} onClick={submit}>
          {step ?? (free ? 'Book it' : `Book it for ${formatBsv(price)} BSV`)}
        </Button>
      </Foot>
    </>
  )
}

/**
 * Either all null (nothing chosen, or still at work), or picture and preview together, or just an
 * error.
 */
interface Prepared {
  picture: Blob | null
  preview: string | null
  error: string | null
}

const NOTHING: Prepared = { picture: null, preview: null, error: null }

/** Prepares the chosen picture for its slot. Starts again if the user chooses another picture or another slot. */
function usePrepared(file: File | null, width: number, height: number): Prepared {
  const [prepared, setPrepared] = useState(NOTHING)
  useEffect(() => {
    let here = true
    let preview: string | null = null
    // The old picture goes first. It was made for another file or size, and without it `missingIn`
    // keeps the button disabled until the new one is ready.
    setPrepared(NOTHING)
    if (file && width > 0) {
      prepareAdPicture(file, width, height).then(
        (picture) => {
          // The file or the slot has changed meanwhile, or the form is gone. The cleanup has
          // already run, so a URL made now would not be revoked.
          if (!here) return
          preview = URL.createObjectURL(picture)
          setPrepared({ picture, preview, error: null })
        },
        (error) => here && setPrepared({ ...NOTHING, error: messageOf(error) }),
      )
    }
    // An object URL keeps its picture in memory until it is revoked. If the picture isn't ready
    // yet, `preview` is still null, and `here` stops the late result.
    return () => {
      here = false
      if (preview) URL.revokeObjectURL(preview)
    }
  }, [file, width, height])
  return prepared
}
