// The player's one media element, for songs and videos. A browser stops an element that is removed from the page, so
// this one always stays there. It is hidden unless a screen shows its picture.

let element: HTMLVideoElement | null = null
let backstage: HTMLElement | null = null
/** The element in which a screen shows the video now. */
let shownIn: HTMLElement | null = null

function park(media: HTMLVideoElement): void {
  if (!backstage) {
    backstage = document.createElement('div')
    backstage.hidden = true
    document.body.append(backstage)
  }
  backstage.append(media)
}

/** Returns the element, and creates it when it is first needed; `prepare` adds its listeners. */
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

/**
 * Shows the video inside `place`, until the returned function is called. The video goes on playing while it is moved.
 */
export function showPicture(place: HTMLElement): () => void {
  shownIn = place
  if (element) place.append(element)
  return () => {
    if (shownIn !== place) return
    shownIn = null
    if (element) park(element)
  }
}
