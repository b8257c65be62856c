// Takes out of any picture or video where it was taken, which may be somebody's home. A JPEG also loses everything else
// that the camera wrote beside the picture.
import type { Bytes } from '#common/bytes.ts'
import { bareHeic } from './bare-heic.ts'
import { barePhoto } from './bare-photo.ts'
import { barePng } from './bare-png.ts'
import { bareVideo } from './bare-video.ts'

/** Returns a file that looks the same, and may also change `file` itself. Files of other kinds stay as they are. */
export const bareFile = (file: Bytes): Bytes => barePng(bareHeic(bareVideo(barePhoto(file))))
