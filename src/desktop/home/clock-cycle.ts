import type { LookSettings } from '#common/types/look.ts'

/** Whether the user wants 12 or 24 hours. If the taskbar's clock is off, the locale decides. */
export const clockCycle = (clock: LookSettings['clock']): Intl.DateTimeFormatOptions =>
  clock === 'off' ? {} : { hourCycle: clock === '24' ? 'h23' : 'h12' }
