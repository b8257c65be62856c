// Reads the works and the janitor's lines from the network, and sends reports.
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { listOf, record, text } from '#common/shape.ts'
import { bodyOf, jsonPost, networkAnswerError, readerAnswer } from '#reader/answer.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import { Catalog, type HallsItem, hallsExhibits } from './exhibit.ts'

export type ReportOutcome = { ok: true } | { ok: false; error: string }

export interface HallsHost {
  catalog(): Promise<HallsItem[]>
  /** Returns the address from which to load a picture. */
  picture(address: string): Promise<string>
  open?(item: Pick<HallsItem, 'id' | 'link'>): void
  /** The address of the web page that shows the halls in a headset. */
  readonly vrPage?: string
  /** Reports a work, which hides it for everybody until a founder looks at it. */
  report?(item: HallsItem, why: string): Promise<ReportOutcome>
  /** Returns the lines that the janitor may say. */
  janitor?(): Promise<string[]>
}

/** Opens an address: in the browser if `outside` is true, otherwise in the app. */
type Opener = (address: string, outside: boolean) => void

const Lines = record({ lines: listOf(text) })

const ask = (path: string, init?: RequestInit) => readerAnswer(`/api/halls/${path}`, { ...init, first: true })

export function createHallsSource(open: Opener): HallsHost {
  let kept: Promise<HallsItem[]> | null = null

  async function readCatalog(): Promise<HallsItem[]> {
    return hallsExhibits(bodyOf(await ask('catalog'), Catalog))
  }

  return {
    catalog() {
      const reading = kept ?? readCatalog()
      kept = reading
      reading.catch(() => {
        if (kept === reading) kept = null
      })
      return reading
    },
    picture: async (address) => address,
    open({ id, link }) {
      if (link) open(link, id === 'vr')
    },
    get vrPage() {
      return `${hosts.productSite}halls.html`
    },
    async report({ id }, why) {
      const answer = await ask('report', jsonPost({ id, why }))
      if (!answer.ok) return { ok: false, error: networkAnswerError(answer).message }
      // The work is hidden for everybody now, so read the catalog again next time.
      kept = null
      return { ok: true }
    },
    janitor: async () => bodyOf(await ask('janitor'), Lines).lines,
  }
}

/** The source that the app uses. It keeps the catalog in memory until a work is reported. */
export const hallsSource: HallsHost = createHallsSource((address, outside) => {
  if (outside) openExternalUrl(address)
  else announce('quenrix:open', { url: address, title: 'Morvik' })
})
