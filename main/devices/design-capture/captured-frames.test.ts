/*
 * Checks how large the previews of captured pictures become and which pictures are kept, without
 * decoding any image. The test writes the wanted size into a PNG header, and the fake decoder
 * reads it back from the same place.
 */
import { expect, test } from 'vitest';
import type { Picture } from '../../core/picture.ts';
import { parseFramePng } from '../capture/parse-frame-png.ts';
import { tinyPng } from '../webdriver/scripted-server.fixture.ts';
import { CapturedFrames } from './captured-frames.ts';

/** A PNG as far as its header tells. */
function pngOf(width: number, height: number): string {
  // A PNG starts with 8 signature bytes and a 25-byte IHDR chunk, 33 together. Width and height
  // are big-endian numbers at offsets 16 and 20.
  const header = Buffer.from(tinyPng, 'base64').subarray(0, 33);
  header.writeUInt32BE(width, 16);
  header.writeUInt32BE(height, 20);
  return header.toString('base64');
}

const picture = (width: number, height: number): Picture => ({
  width,
  height,
  resize: picture,
  toPng: () => Buffer.alloc(0),
  toJpeg: () => Buffer.from('small'),
});
const decodePicture = (file: Buffer) => picture(file.readUInt32BE(16), file.readUInt32BE(20));

// Each row holds the screen's size and then the expected preview size. Rows without the last two
// numbers expect no preview; as the fake decoder accepts everything, that means parseFramePng
// turned the picture down.
test.for([
  [4000, 3000, 720, 540],
  [1080, 2400, 648, 1440],
  [600, 800, 600, 800],
  [5000, 8000, 720, 1152],
  [6000, 7000],
  [0, 800],
])('a screen of %i × %i pixels', ([width = 0, height = 0, ...preview]) => {
  const frames = new CapturedFrames(decodePicture);
  const png = parseFramePng(`data:image/png;base64,${pngOf(width, height)}`);
  if (png) frames.add(png);
  const shown = frames.previewAfter(0);
  expect(shown ? [shown.width, shown.height] : []).toEqual(preview);
});

test('keeps the last five distinct pictures', () => {
  const frames = new CapturedFrames(decodePicture);
  // The repeated 2 gets no number, so the heights 1 to 6 become the numbers 1 to 6. Five are kept,
  // 2 to 6, so 1 is gone and 7 was not given out.
  for (const height of [1, 2, 2, 3, 4, 5, 6]) frames.add({ pngBase64: pngOf(1, height), width: 1, height });
  expect([1, 2, 6, 7].map((seq) => frames.find(seq)?.height)).toEqual([undefined, 2, 6, undefined]);
  expect(frames.previewAfter(3)).toMatchObject({ seq: 6, height: 6 });
  expect(frames.previewAfter(6)).toBeNull();
});
