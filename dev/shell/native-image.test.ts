/*
 * Sends one plain red image through each format and a resize, then checks that bytes of no known
 * format give an empty image.
 */
import { expect, test } from 'vitest';
import { nativeImage } from './native-image.ts';

test('keeps colours through raw pixels, PNG and JPEG, and shrinks to the wanted size', () => {
  const size = { width: 40, height: 20 };
  // Blue comes first in a bitmap, so this is opaque red.
  const red = Buffer.from([0, 0, 255, 255]);
  const image = nativeImage.createFromBitmap(Buffer.alloc(40 * 20 * 4, red), size);
  const png = nativeImage.createFromBuffer(image.toPNG());
  expect(png.getSize()).toEqual(size);

  // The scale is 10 / 40 = 0.25, so 20 rows become 5.
  const small = png.resize({ width: 10 });
  expect(small.getSize()).toEqual({ width: 10, height: 5 });
  expect([...small.toBitmap().subarray(0, 4)]).toEqual([...red]);

  // JPEG is lossy, hence the tolerance; the defaults fail both checks if no pixels come.
  const [blue = 255, , redOfJpeg = 0] = nativeImage.createFromBuffer(small.toJPEG(82)).toBitmap();
  expect(redOfJpeg).toBeGreaterThan(240);
  expect(blue).toBeLessThan(15);
  expect(nativeImage.createFromBuffer(Buffer.from('no image')).isEmpty()).toBe(true);
});
