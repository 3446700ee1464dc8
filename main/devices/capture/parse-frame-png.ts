import { isBase64 } from './is-base64.ts';
import { PNG_SIGNATURE } from './png-chunks.ts';

const longestText = Math.ceil((20 * 1024 * 1024) / 3) * 4;
const mostPixels = 40_000_000;
const headerStart = Buffer.from('IHDR');

export type FramePng = { pngBase64: string; width: number; height: number };

/** Reads a screenshot's size from its header; undefined for anything that could not be shown as a picture. */
export function parseFramePng(screenshot: string): FramePng | undefined {
  const pngBase64 = screenshot.replace(/^data:image\/png;base64,/, '');
  if (pngBase64.length > longestText || !isBase64(pngBase64)) return undefined;
  // The header ends within the first 32 characters; a whole frame of megabytes need not be decoded for it.
  const header = Buffer.from(pngBase64.slice(0, 32), 'base64');
  const isPng =
    header.length >= 24 &&
    header.subarray(0, 8).equals(PNG_SIGNATURE) &&
    header.subarray(12, 16).equals(headerStart);
  if (!isPng) return undefined;
  const [width, height] = [header.readUInt32BE(16), header.readUInt32BE(20)];
  return width > 0 && height > 0 && width * height <= mostPixels ? { pngBase64, width, height } : undefined;
}
