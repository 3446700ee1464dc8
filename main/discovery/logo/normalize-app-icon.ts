import type { DecodePicture } from '../../core/picture.ts';
import { readPictureSize } from './picture-size.ts';

export const largestIconFile = 2 * 1024 * 1024;
const mostPixels = 4_000_000;
const longestSide = 256;
const largestLogo = 250_000;

/** An icon as the service takes it for a logo, a small PNG in Base64; null for one that can't be shown. */
export function normalizeAppIcon(file: Buffer, decodePicture: DecodePicture): string | null {
  if (file.length > largestIconFile) return null;
  // Asked first: a small file may hold a picture that takes all memory.
  const { width, height } = readPictureSize(file) ?? { width: 0, height: 0 };
  const pixels = width * height;
  if (pixels === 0 || pixels > mostPixels) return null;
  const picture = decodePicture(file);
  if (!picture) return null;

  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height));
  const inLogo = (side: number) => Math.max(1, Math.round(side * scale));
  const logo = picture.resize(inLogo(picture.width), inLogo(picture.height), 'best').toPng();
  return logo.length <= largestLogo ? logo.toString('base64') : null;
}
