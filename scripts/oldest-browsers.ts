/**
 * The oldest browsers that have everything the app uses; `URL.canParse` and `AbortSignal.any` are the newest of that.
 * Android's web view updates itself.
 * The `lib` in tsconfig.json keeps the code to the JavaScript that these browsers know, but nothing checks which of the
 * browser's own functions it calls. Styles that iPhones only know with a prefix, such as `user-select`, get it in the
 * build.
 */
export const OLDEST_BROWSERS = ['chrome120', 'ios17.4']
