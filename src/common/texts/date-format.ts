import { now } from '../clock.ts'

interface DateFormat {
  /** Milliseconds, or a date. */
  format: (time: number | Date) => string
}

/**
 * `Intl.DateTimeFormat` in the user's language, made only once, since each costs more than all the rows of a list that
 * use it. It keeps the time zone it was made in, so it is made again after a journey.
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
