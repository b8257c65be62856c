// Puts the frame for a stranger's page into this one, and passes on what the page and the app say to each other.
const page = new URL('page.html', location.href).href
const policy = document.createElement('meta')
policy.httpEquiv = 'Content-Security-Policy'
policy.content = `frame-src ${page}`
document.head.append(policy)

const frame = document.createElement('iframe')
// Nothing more: so the page has no origin, no storage, and no way to the app but its messages.
frame.setAttribute('sandbox', 'allow-scripts')
frame.title = document.title
frame.src = page

addEventListener('message', ({ source, origin, data }) => {
  if (source === frame.contentWindow) parent.postMessage(data, location.origin)
  else if (source === parent && origin === location.origin) {
    frame.contentWindow.postMessage(data.message, '*', data.transfer)
  }
})
document.body.append(frame)
