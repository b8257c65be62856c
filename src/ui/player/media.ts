// The page's one media element, for songs and videos. It stands in the page all the time, since a browser stops what leaves
// it: out of sight, or where a screen shows the picture.

let element: HTMLVideoElement | null = null
let backstage: HTMLElement | null = null
/** The place that shows the picture now. */
let shownIn: HTMLElement | null = null

function park(media: HTMLVideoElement): void {
  if (!backstage) {
    backstage = document.createElement('div')
    backstage.hidden = true
    document.body.append(backstage)
  }
  backstage.append(media)
}

/** Made at the first song; `prepare` gives it its listeners. */
export function openMedia(prepare: (media: HTMLVideoElement) => void): HTMLVideoElement {
  if (element) return element
  element = document.createElement('video')
  element.playsInline = true
  element.preload = 'auto'
  prepare(element)
  if (shownIn) shownIn.append(element)
  else park(element)
  return element
}

/** Shows the picture of what plays in this place until the returned function is called. It plays on meanwhile. */
export function showPicture(place: HTMLElement): () => void {
  shownIn = place
  if (element) place.append(element)
  return () => {
    if (shownIn !== place) return
    shownIn = null
    if (element) park(element)
  }
}
