/** iPhones zoom in on a field with small letters and stay zoomed in. This stops them; zooming with two fingers still works. */
export function keepScale(): void {
  if (!CSS.supports('-webkit-touch-callout', 'none')) return
  const view = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (view) view.content += ', maximum-scale=1'
}
