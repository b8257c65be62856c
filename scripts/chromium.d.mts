/**
 * Types the plain JavaScript of chromium.mjs: callers get a string, or the process ends.
 */
export function findChromium(): string
