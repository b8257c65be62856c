/**
 * Stops iPhones from zooming in when the user taps a field with small letters. Zooming with two fingers still works.
 */
export function keepScale(): void {
  if (!CSS.supports('-webkit-touch-callout', 'none')) return
  const view = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (view) view.content += ', maximum-scale=1'
}
