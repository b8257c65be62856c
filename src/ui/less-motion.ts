/** Whether the user has set the device to less motion. Nothing should then move by itself. */
export const wantsLessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches
