/**
 * The oldest that have everything the app calls: `URL.canParse` and `AbortSignal.any` are the youngest of it. Android's web view
 * updates itself. To JavaScript itself the `lib` of tsconfig.json holds the code; what pages can do beyond it nobody checks.
 * Styles that iPhones know only by names of their own, such as `user-select`, get these, too.
 */
export const OLDEST_BROWSERS = ['chrome120', 'ios17.4']
