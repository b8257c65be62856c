/** iPhones zoom into a field with small letters, and stay there. This forbids it to them alone: two fingers still zoom. */
export function keepScale(): void {
  if (!CSS.supports('-webkit-touch-callout', 'none')) return
  const view = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (view) view.content += ', maximum-scale=1'
}
