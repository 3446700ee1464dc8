/*
 * Checks with made-up pictures that fitScreenshot brings a screen under the byte limit without
 * shrinking it below half of that limit or changing its proportions. No real image is decoded, as
 * only byte counts and sides matter.
 */
import { expect, test } from 'vitest';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import type { Picture } from '../../core/picture.ts';
import { fitScreenshot } from './fit-screenshot.ts';

/** A photo, of which each pixel takes about this many bytes. */
const photo = (width: number, height: number, bytes: number): Picture => ({
  width,
  height,
  // Smaller copies cost more for each pixel: 1080 by 2400 at 1 byte is 2,592,000 bytes, and
  // halving each side gives 712,800 instead of 648,000.
  resize: (smallWidth, smallHeight) => photo(smallWidth, smallHeight, bytes * 1.1),
  toPng: () => Buffer.alloc(Math.round(width * height * bytes)),
  toJpeg: () => Buffer.alloc(0),
});

test.each([1, 3])(
  'a screen of photos with %i bytes a pixel gets small enough and keeps its form',
  async (bytes) => {
    const picture = photo(1080, 2400, bytes);
    const screenshotBase64 = picture.toPng().toString('base64');
    const capture = { screenshotBase64, screenshotWidth: 1080, screenshotHeight: 2400 } as ScreenCapture;
    const fitted = await fitScreenshot(capture, () => picture);
    const size = Buffer.byteLength(fitted.screenshotBase64, 'base64');
    expect(size).toBeLessThanOrEqual(DISCOVERY_LIMITS.imageBytes);
    expect(size).toBeGreaterThan(DISCOVERY_LIMITS.imageBytes / 2);
    expect(fitted.screenshotWidth / fitted.screenshotHeight).toBeCloseTo(1080 / 2400, 2);
  },
);
