// The state of the open screen: its settings, what floats or is selected, and everything that buttons and keys do.
// Gestures are in gestures.ts.

import { every, later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { newListeners } from '#common/listeners.ts'
import { counted } from '#common/texts/numbers.ts'
import { openSource } from '../canvas/ask.ts'
import { type Box, type Colour, colourText } from '../canvas/cells.ts'
import { type Changes, easel, WAITING_MOST } from '../canvas/easel.ts'
import { takeUpCutOff } from '../canvas/painting.ts'
import { clipboardPicture, sharePicture } from '../pictures/clipboard.ts'
import { type Clip, inkOf, type Look, pictureOf } from '../pictures/picture.ts'
import { drawnClip, inkedWords, NO_WORDS, readPicture, type Words } from '../pictures/read-picture.ts'
import { withRecent } from '../tools/colours.ts'
import type { Fill, ToolId } from '../tools/tools.ts'
import { type Overlay, openStage } from '../view/stage.ts'
import { stepDown, stepUp } from '../view/zoom.ts'
import { followPainting, paintRun, startPainting } from './paint-run.ts'
import { type Piece, picturePiece, pixelsText, relooked, wordsPiece } from './piece.ts'

const READ_MS = 5000
const AFTER_PAINT_MS = 4000
/**
 * Compared with width times height, blank cells included: 1000×1000 may be copied, 1001×1000 may
 * not.
 */
const COPY_MOST = 1_000_000

/** The recent colours and the last copy, which are kept when the screen closes. */
const kept = {
  recent: [] as readonly Colour[],
  copied: null as Clip | null,
}

/**
 * A function and not a constant, so that each opening takes the recent colours kept so far and the
 * painting run as it is at that moment. Its result also defines the type of the state.
 */
const firstState = () => ({
  tool: 'pencil' as ToolId,
  size: 3,
  fill: 'outline' as Fill,
  /**
   * For the left and the right mouse button. The first is white, because black could hardly be seen on a blank canvas.
   */
  colours: [0xffffff, 0x000000] as readonly [Colour, Colour],
  recent: kept.recent,
  words: { text: '', px: 16, font: 'Mono', isBold: false } as Words,
  hasGrid: true,
  piece: null as Piece | null,
  selection: null as Box | null,
  /** The message; "" shows the tool's tip instead. */
  ...paintRun(),
  scale: 8,
})

type StudioState = Readonly<ReturnType<typeof firstState>>
export type Studio = ReturnType<typeof openStudio>

/**
 * Ties one canvas to a state, a stage and a source of news. Its methods change the state through
 * `set`, and the screen reads it through `subscribe` and `state`. The caller has to call `end` on
 * closing, since the reading timer runs until then.
 */
export function openStudio(canvas: HTMLCanvasElement) {
  let state: StudioState = firstState()
  const listeners = newListeners()
  // Handed to the stage and changed in place, so this object must not be replaced. `set`
  // overwrites the piece, the selection and the grid in it and leaves the other fields alone.
  const over: Overlay = { preview: [], piece: null, selection: null, hasGrid: true, isDrawing: false, brush: null }
  const stage = openStage(canvas, easel, over)
  const source = openSource()
  let isOpen = true
  /** The tool to go back to after picking a colour. */
  let toolBefore: ToolId = 'pencil'

  // Replaces the state with a new object, which `useSyncExternalStore` needs to notice a change.
  // The overlay is brought up to date before a frame is requested and the listeners are told, so
  // that drawing and controls agree.
  const set = (change: Partial<StudioState>) => {
    state = { ...state, ...change }
    Object.assign(over, { piece: state.piece, selection: state.selection, hasGrid: state.hasGrid })
    stage.requestFrame()
    listeners.tell()
  }
  // `isBad` goes back to false unless given, so an ordinary message also removes the mark of an
  // earlier error.
  const say = (message: string, isBad = false) => set({ message, isBad })

  // Lets errors through: `readQuietly` turns them into a message, while `paint` leaves them to
  // `startPainting`. The screen may close during the request, so `isOpen` is checked before the
  // easel takes anything.
  async function read() {
    const news = await source.ask()
    if (isOpen && news) {
      easel.take(news)
      // Besides copying the scale, this requests the frame that draws the news just taken.
      set({ scale: stage.sight.scale })
      if (await takeUpCutOff(easel)) say('What you were painting when the app closed is back.')
    }
  }
  /** Why the last reading failed. The message is cleared once a reading succeeds. */
  let trouble = ''
  // Turns a failed reading into a message, so that the timer and the first call can drop the
  // promise.
  async function readQuietly() {
    try {
      await read()
      // Clears the message only if it is still the one about the failure. Anything said since then
      // stays.
      if (isOpen && trouble && state.message === trouble) say('')
      trouble = ''
    } catch (error) {
      trouble = messageOf(error)
      if (isOpen) say(trouble, true)
    }
  }
  void readQuietly()
  const stopFollowing = followPainting(set)
  // While the page is hidden a turn is skipped, but the timer goes on, so reading resumes at the
  // first turn after the page is seen again.
  const stopReading = every(READ_MS, () => document.hidden || readQuietly())

  /** Ends a gesture, and tells the user if there was no room for all of it. */
  function commit(changes: Changes) {
    if (easel.commit(changes))
      say(
        `That is as much as can wait at once (${WAITING_MOST.toLocaleString()} pixels). Paint what you have, then carry on.`,
      )
  }

  function place() {
    const { piece } = state
    if (!piece) return
    // The old message is cleared before the cells are put, because the steps below may set a new
    // one, which clearing later would wipe out.
    set({ piece: null, message: '', ...(piece.isWords && { words: { ...state.words, text: '' } }) })
    const changes: Changes = new Map()
    let outside = 0
    for (const [i, colour] of piece.clip.px.entries()) {
      // A null is a hole in the piece: what is on the canvas there stays as it is.
      if (colour === null) continue
      // The pixels are stored row by row. In a piece 4 wide, index 6 is column 2 of row 1.
      const x = piece.x + (i % piece.clip.w)
      const y = piece.y + Math.floor(i / piece.clip.w)
      if (easel.isInside(x, y)) easel.put(changes, x, y, colour)
      else outside++
    }
    commit(changes)
    if (outside > 0)
      say(`${counted(outside, 'pixel')} fell outside the canvas and ${outside === 1 ? 'was' : 'were'} left out.`)
  }

  function cancelPiece() {
    // For a picture, or if nothing floats, the spread value is false or undefined and adds
    // nothing, so the words keep their text.
    set({ piece: null, message: '', ...(state.piece?.isWords && { words: { ...state.words, text: '' } }) })
  }

  function chooseTool(tool: ToolId) {
    // Choosing the picker while it is already chosen must not record it, or `pick` would go back
    // to the picker itself.
    if (tool === 'pick' && state.tool !== 'pick') toolBefore = state.tool
    // Changing to another tool puts down what floats; choosing the same tool again leaves it
    // floating.
    if (tool !== state.tool) place()
    set({ tool, message: '', isBad: false, ...(tool !== 'select' && { selection: null }) })
  }

  // Opened files and pastes both come through here. Only one piece can float, so an earlier one is
  // placed first and not lost.
  function float(picture: Parameters<typeof picturePiece>[0], isCopy: boolean, middle?: readonly [number, number]) {
    place()
    const piece = picturePiece(picture, isCopy, middle ?? [stage.sight.ox, stage.sight.oy])
    const { block = 1, look } = piece.source ?? {}
    const size = `${look?.w}×${look?.h}`
    set({
      piece,
      selection: null,
      tool: 'select',
      isBad: false,
      message:
        block > 1
          ? `Pixel art, each pixel drawn ${block}×${block}: brought back to its own ${size} pixels, exact. Drag it where it goes, then Place it.`
          : `Drag it where it goes; drag its corner, or set its size above, then Place it (or press Enter). ${pixelsText(piece)}.`,
    })
  }

  async function openFile(file: Blob, middle?: readonly [number, number]) {
    try {
      float(await readPicture(file), false, middle)
    } catch (error) {
      say(messageOf(error), true)
    }
  }

  // Words are drawn in the first colour, which is why changing or swapping the colours has to
  // redraw them too.
  const wordsClip = (words: Words) => (words.text ? inkedWords(words, state.colours[0]) : NO_WORDS)
  // Call it after `set`, since it reads the words and colours from the state. It makes a new piece
  // at the same corner and does nothing if a picture or nothing floats.
  const redrawWords = () => {
    const { piece, words } = state
    if (piece?.isWords) set({ piece: wordsPiece(piece.x, piece.y, wordsClip(words)) })
  }

  function setColour(colour: Colour, isSecond = false, isNew = false) {
    // `kept` outlives this studio, so the recent colours are changed there first and then copied
    // into the state for the screen.
    if (isNew) kept.recent = withRecent(kept.recent, colour)
    const colours = isSecond ? ([state.colours[0], colour] as const) : ([colour, state.colours[1]] as const)
    set({ colours, recent: kept.recent })
    redrawWords()
  }

  async function copy() {
    const { selection: box } = state
    if (!box) return say('Select something first (the dashed box tool), then copy it.')
    const w = box.x1 - box.x0 + 1
    const h = box.y1 - box.y0 + 1
    if (w * h > COPY_MOST) return say('That is too big to copy: select less.')
    // Cells without a colour become null, so when the copy is placed they are skipped and do not
    // cover what lies beneath.
    const px = Array.from(
      { length: w * h },
      (_, i) => easel.colourAt(box.x0 + (i % w), box.y0 + Math.floor(i / w)) ?? null,
    )
    // Kept before it is shared, so that pasting within the app works even if the system takes no
    // picture.
    kept.copied = { w, h, px }
    const isShared = await sharePicture(drawnClip(kept.copied))
    if (isOpen)
      say(
        `Copied ${w}×${h}. ${isShared ? 'Paste it here, or anywhere that takes a picture.' : 'Paste puts it back here.'}`,
      )
  }

  return {
    stage,
    over,
    // Gives the same object until `set` runs, as `useSyncExternalStore` requires of a snapshot.
    state: () => state,
    subscribe: listeners.subscribe,
    set,
    say,
    commit,
    chooseTool,
    setColour,
    swapColours() {
      set({ colours: [state.colours[1], state.colours[0]] })
      redrawWords()
    },
    pick(x: number, y: number, isSecond: boolean) {
      if (!easel.isInside(x, y)) return
      // A blank cell has no colour of its own, so this fixed one is taken.
      const colour = easel.colourAt(x, y) ?? 0x141019
      setColour(colour, isSecond, true)
      // Must come before the message below, because `chooseTool` clears the message.
      chooseTool(toolBefore)
      say(`Picked ${colourText(colour)}.`)
    },

    // While painting runs, `||` stops at true and the easel is not touched.
    undo: () => state.isPainting || easel.undo(),
    redo: () => state.isPainting || easel.redo(),
    clear() {
      easel.takeBack()
      say('Taken back. Undo brings it back.')
    },

    selectAll() {
      const bounds = easel.bounds()
      if (!bounds) return
      // Comes before the selection is set, so that a floating piece is put down first if another
      // tool was in use.
      chooseTool('select')
      set({ selection: bounds })
    },
    deselect: () => set({ selection: null }),
    takeBackSelected() {
      // `clear` calls `takeBack` without a box to take back everything, so a missing selection has
      // to stop here and not be passed on.
      if (!state.selection) return
      const count = easel.takeBack(state.selection)
      say(
        count > 0
          ? 'Took back what in the box was not painted yet.'
          : 'Nothing in the box is waiting: what is on chain stays (paint over it).',
      )
    },
    copy,
    /**
     * Pastes the picture from a paste event or, without an event, from the system's clipboard. If there is no picture,
     * pastes what was copied within the app.
     */
    async paste(items?: DataTransferItemList) {
      const given = [...(items ?? [])]
        .find(({ kind, type }) => kind === 'file' && type.startsWith('image/'))
        ?.getAsFile()
      // The system's clipboard is asked only when no items were given. A paste event without a
      // picture goes on to the app's own copy.
      const file = given ?? (items ? null : await clipboardPicture())
      if (!isOpen) return
      if (file) return openFile(file)
      if (kept.copied) return float(pictureOf(kept.copied), true)
      say('Nothing to paste. Copy a picture (anywhere), or select part of the canvas and copy it, or use Open picture.')
    },
    openFile,

    place,
    cancelPiece,
    movePiece(x: number, y: number) {
      if (state.piece) set({ piece: { ...state.piece, x, y } })
    },
    relook(change: Partial<Look>, keepsCorner = false) {
      if (!state.piece?.source) return
      const piece = relooked(state.piece, change, keepsCorner)
      const { w, h, isHard } = piece.source?.look ?? state.piece.source.look
      // Only a warning: the piece still takes its new look, and the count leaves out its holes.
      const tooMany =
        inkOf(piece.clip) > easel.room()
          ? `, more than can wait at once (${easel.room().toLocaleString()}): make it smaller`
          : ''
      set({ piece, message: `${w}×${h}, ${isHard ? 'hard' : 'soft'} edges: ${pixelsText(piece)}${tooMany}.` })
    },
    startWords(x: number, y: number) {
      // Only the text is emptied. Size, font and boldness stay as they were last set.
      set({ piece: wordsPiece(x, y, NO_WORDS), words: { ...state.words, text: '' } })
    },
    setWords(change: Partial<Words>) {
      set({ words: { ...state.words, ...change } })
      redrawWords()
    },

    zoom(isIn: boolean, x?: number, y?: number) {
      stage.zoomAbout((isIn ? stepUp : stepDown)(stage.sight.scale), x, y)
      // The stage owns the scale. The state holds a copy, taken after the stage has changed it, so
      // that the screen shows the new one.
      set({ scale: stage.sight.scale })
    },
    showAll() {
      stage.showAll()
      set({ scale: stage.sight.scale })
    },
    resized() {
      stage.resized()
      set({ scale: stage.sight.scale })
    },
    savePicture() {
      const picture = stage.photo()
      if (!picture) return say('The canvas is too big to save as one picture.')
      picture.toBlob((blob) => {
        if (!blob) return
        const address = URL.createObjectURL(blob)
        Object.assign(document.createElement('a'), { href: address, download: 'quenrix-paint.png' }).click()
        // The download may still be reading from the address just after the click, so it is
        // released later.
        later(5000, () => URL.revokeObjectURL(address))
      })
    },

    /** Paints for no more than the price on the button. */
    paint(shown: number) {
      if (easel.waiting.size === 0) return
      // What floats is not among the waiting cells yet, so painting now would leave it out.
      if (state.piece) return say('Put down (or cancel) what you pasted first.')
      // Unlike `readQuietly`, this passes errors on, and its result tells the run whether the
      // screen is still open.
      const readOnce = async () => {
        await read()
        return isOpen
      }
      void startPainting(shown, readOnce).then(() => later(AFTER_PAINT_MS, () => isOpen && void readQuietly()))
    },

    end() {
      // Comes first, so that requests still under way find the screen closed when they return. The
      // easel is shared and outlives this studio, so it is left with callbacks that do nothing.
      isOpen = false
      stopReading()
      stopFollowing()
      source.end()
      stage.end()
      easel.drawnBy(
        () => {},
        () => {},
      )
    },
  }
}
