// A fake phone for tests. It records the calls, gives the answers that the test has set, and can play events such as an
// opened link.

import type { Phone } from './phone.ts'
import type { NotePermission } from './plugins/notifications.ts'
import type { ExitRecord, TorState, UpdateAnswer } from './plugins/own.ts'
import type { PickedPhoto } from './plugins/photos.ts'
import type { NativeAnswer } from './plugins/web-requests.ts'
import type { WebViewEvents } from './plugins/web-view.ts'

/** The answers until a test sets others. An Error given as an answer is thrown. */
const ANSWERS = {
  confirm: false as boolean | Error,
  ask: null as string | null | Error,
  share: undefined as undefined | Error,
  permission: 'granted' as NotePermission | Error,
  askPermission: 'granted' as NotePermission | Error,
  createChannel: undefined as undefined | Error,
  notify: undefined as undefined | Error,
  photo: null as PickedPhoto | null | Error,
  say: undefined as undefined | Error,
  launchLink: null as string | null | Error,
  lastExit: null as ExitRecord | null | Error,
  openView: 'view-1' as string | Error,
  install: {} as UpdateAnswer | Error,
  tor: { on: false, status: 'off' } as TorState | Error,
  webRequest: { status: 200, headers: {}, data: '' } as NativeAnswer | Error,
}

type Heard<Detail> = (detail: Detail) => void

/** The listeners for one kind of event. */
function ears<Detail>() {
  // A set keeps a listener once even if it is added twice, and the first stop then removes it.
  const listeners = new Set<Heard<Detail>>()
  return {
    listen(listener: Heard<Detail>) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    tell(detail: Detail) {
      for (const listener of listeners) listener(detail)
    },
  }
}

export function fakePhone() {
  // A copy for each fake, so answers set in one test do not leak into the next. It is shallow:
  // replace an answer such as `tor` as a whole, because its object is shared with `ANSWERS`.
  const answers = { ...ANSWERS }
  const calls: [what: string, ...args: unknown[]][] = []
  // For calls that have no answer to choose: they are recorded and always succeed.
  const done = async (what: string, ...args: unknown[]): Promise<void> => void calls.push([what, ...args])
  const answer = async <Name extends keyof typeof ANSWERS>(name: Name, what: string, ...args: unknown[]) => {
    // Recorded before the answer is looked at, so a call that fails is in the list too.
    calls.push([what, ...args])
    // Read at the time of the call, so a test can change an answer between two calls.
    const given = answers[name]
    if (given instanceof Error) throw given
    // The check above has ruled out an Error, but the type of an answer looked up by name does not
    // narrow by itself, hence the cast.
    return given as Exclude<(typeof answers)[Name], Error>
  }

  const taps = ears<Record<string, unknown>>()
  const links = ears<string>()
  const fronts = ears<boolean>()
  const torStates = ears<TorState>()
  // What is told here is itself a function. Each listener passes its own set of event handlers to
  // it, so one channel can play any event of the web view.
  const views = ears<(events: WebViewEvents) => void>()

  const phone: Phone = {
    sharing: {
      share: (what) => answer('share', 'sharing.share', what),
      // Shares its answer with `share`, so an Error set there fails both; the recorded name tells
      // them apart.
      shareFile: (file) => answer('share', 'sharing.shareFile', file),
      dropOldFiles: () => done('sharing.dropOldFiles'),
    },
    dialogs: {
      tell: (what) => done('dialogs.tell', what),
      confirm: (question) => answer('confirm', 'dialogs.confirm', question),
      ask: (question) => answer('ask', 'dialogs.ask', question),
    },
    notifications: {
      permission: () => answer('permission', 'notifications.permission'),
      askPermission: () => answer('askPermission', 'notifications.askPermission'),
      createChannel: (channel) => answer('createChannel', 'notifications.createChannel', channel),
      show: (note) => answer('notify', 'notifications.show', note),
      onTap: taps.listen,
    },
    photos: {
      pick: () => answer('photo', 'photos.pick'),
      take: () => answer('photo', 'photos.take'),
    },
    speech: {
      say: (line) => answer('say', 'speech.say', line),
      stop: () => done('speech.stop'),
    },
    life: {
      launchLink: () => answer('launchLink', 'life.launchLink'),
      onLink: links.listen,
      onFront: fronts.listen,
    },
    lastExit: () => answer('lastExit', 'lastExit'),
    webView: {
      open: (page) => answer('openView', 'webView.open', page),
      // Without a view, the record is just ['webView.close']. Passing undefined on would add a
      // second item, and a comparison with the short form would fail.
      close: (view) => done('webView.close', ...(view === undefined ? [] : [view])),
      hide: () => done('webView.hide'),
      show: () => done('webView.show'),
      reload: () => done('webView.reload'),
      goTo: (url) => done('webView.goTo', url),
      run: (script) => done('webView.run', script),
      post: (message) => done('webView.post', message),
      // Wraps the handlers in a listener that hands them to the function given to `inView`. The
      // returned stop function removes that wrapper.
      listen: (events) => views.listen((happen) => happen(events)),
    },
    updater: {
      install(url, onPercent) {
        // Full progress is reported before the answer is given, even if that answer is an Error.
        onPercent?.(100)
        return answer('install', 'updater.install', url)
      },
    },
    tor: {
      state: () => answer('tor', 'tor.state'),
      async set(on) {
        // `on` and `status` come last so that they override the old answer, while its other fields
        // stay. From the default answer, `set(true)` gives { on: true, status: 'on' }. If the
        // answer is an Error, this line throws, and neither the state nor the listeners are
        // touched.
        const state = { ...(await answer('tor', 'tor.set', on)), on, status: on ? 'on' : 'off' }
        // Kept as the new answer, so that a later `state()` agrees with the last `set`.
        answers.tor = state
        // Listeners hear the new state before the promise from `set` resolves.
        torStates.tell(state)
        return state
      },
      listen: torStates.listen,
    },
    // Every request gets the same answer whatever it asks for; a test that needs different ones
    // sets `answers.webRequest` between calls.
    webRequests: (request) => answer('webRequest', 'webRequests', request),
  }

  return {
    /** Pass this to `usePhone`. */
    phone,
    /** All calls so far, in order, without those that add a listener: ['dialogs.confirm', { title: … }]. */
    calls,
    /** Set these to choose the answers: `answers.confirm = true`. */
    answers,
    tap: taps.tell,
    openLink: links.tell,
    front: fronts.tell,
    /** Plays an event of the web view: `inView((view) => view.address('https://…'))`. */
    inView: views.tell,
  }
}
