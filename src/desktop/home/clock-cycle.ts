import type { LookSettings } from '#common/types/look.ts'

/** How the user wants hours to be counted; the locale's own habit when the taskbar's clock is off. */
export const clockCycle = (clock: LookSettings['clock']): Intl.DateTimeFormatOptions =>
  clock === 'off' ? {} : { hourCycle: clock === '24' ? 'h23' : 'h12' }
