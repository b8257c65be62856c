import { now } from '../clock.ts'

interface DateFormat {
  /** Milliseconds, or a date. */
  format: (time: number | Date) => string
}

/**
 * Formats times in the user's language. An `Intl.DateTimeFormat` is slow to make, so it is made once, and again only if
 * the local time's offset from UTC has changed.
 */
export function dateFormat(options: Intl.DateTimeFormatOptions): DateFormat {
  let made: Intl.DateTimeFormat | undefined
  let offset = 0
  return {
    format: (time) => {
      const here = new Date(now()).getTimezoneOffset()
      if (!made || here !== offset) made = new Intl.DateTimeFormat([], options)
      offset = here
      return made.format(time)
    },
  }
}
