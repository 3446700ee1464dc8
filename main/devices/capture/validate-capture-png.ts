/*
 * Checks a base64 screenshot by walking its chunks and returns the size from its header. Every
 * failure below, whether a thrown error or a missing size, reaches the caller as the same
 * CAPTURE_FAILED.
 */
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { isBase64 } from './is-base64.ts';
import { readPngChunks } from './png-chunks.ts';

type Size = { width: number; height: number };

const longestText = 14_680_064;
const longestSide = 20_000;

/** Makes sure that a screenshot is a whole picture, without spending the time to decode its pixels. */
export function validateCapturePng(base64Text: string): Size {
  // The length is compared first, so an overlong text is neither scanned nor decoded.
  const isText = base64Text.length <= longestText && isBase64(base64Text);
  const size = isText ? sizeOfWholePng(Buffer.from(base64Text, 'base64')) : undefined;
  if (!size) throw new InspectorError('CAPTURE_FAILED');
  return size;
}

function sizeOfWholePng(file: Buffer): Size | undefined {
  let size: Size | undefined;
  let hasPixels = false;
  try {
    for (const { type, data, end } of readPngChunks(file)) {
      // Once size is set, readSize no longer runs. The first chunk must therefore be IHDR.
      size ??= readSize(type, data);
      if (type === 'IDAT' && data.length > 0) hasPixels = true;
      // The file must stop exactly where an empty IEND stops, and some IDAT before it must have
      // held data.
      if (type === 'IEND') return hasPixels && data.length === 0 && end === file.length ? size : undefined;
    }
  } catch {
    // Cut off, or no PNG at all.
  }
  return undefined;
}

function readSize(type: string, header: Buffer): Size {
  if (type !== 'IHDR' || header.length !== 13) throw new Error('The first PNG chunk is no header');
  const size = { width: header.readUInt32BE(0), height: header.readUInt32BE(4) };
  const isInBounds = Object.values(size).every((side) => side >= 1 && side <= longestSide);
  if (!isInBounds) throw new Error('A PNG of this size is no screenshot');
  return size;
}
