/** Whether somebody asked the device for less motion: things then move only by a finger. */
export const wantsLessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches
