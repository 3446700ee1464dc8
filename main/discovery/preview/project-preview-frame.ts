import { setImmediate as nextTurn } from 'node:timers/promises';
import type { PreviewFrame } from '../../../shared/contracts/discovery/discovery-preview.ts';
import type { DecodePicture } from '../../core/picture.ts';
import { parseFramePng } from '../../devices/capture/parse-frame-png.ts';
import type { PreviewCapture } from '../run/preview-sink.ts';
import { shrinkPicture } from '../run/shrink-picture.ts';

const mostPixels = 20_000_000;
const largestPng = 2_200_000;
const fullWidth = 512;
const fullHeight = 1024;

/** Makes a picture as small as a page needs it; null if it does not have the stated size. */
export async function projectPreviewFrame(
  { screenshotBase64, observationRef: captureRef, capturedAt, purpose, ...stated }: PreviewCapture,
  decodePicture: DecodePicture,
): Promise<PreviewFrame | null> {
  const frame = parseFramePng(screenshotBase64);
  const isAsStated =
    frame !== undefined &&
    frame.width === stated.width &&
    frame.height === stated.height &&
    frame.width * frame.height <= mostPixels;
  if (!isAsStated) return null;
  const { width, height } = frame;
  // Lets the run take its next step first.
  await nextTurn();
  const picture = decodePicture(Buffer.from(frame.pngBase64, 'base64'));
  if (picture?.width !== width || picture.height !== height) return null;

  const scale = Math.min(1, fullWidth / width, fullHeight / height);
  const [shownWidth, shownHeight] = [width, height].map((side) => Math.max(1, Math.floor(side * scale)));
  if (!shownWidth || !shownHeight) return null;
  const png = await shrinkPicture(picture, shownWidth, shownHeight);
  if (png.length > largestPng) return null;
  return {
    ...(purpose && { purpose }),
    captureRef,
    capturedAt,
    width: shownWidth,
    height: shownHeight,
    dataUrl: `data:image/png;base64,${png.toString('base64')}`,
  };
}
