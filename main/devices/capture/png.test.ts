/*
 * Builds tiny PNG files chunk by chunk and checks three functions against them. assertCanonicalPng
 * has to refuse a file with a text chunk, reencodePng has to write such a file anew without it,
 * and validateCapturePng has to judge the outer structure alone. The helpers header, pixels and
 * png put a file together from parts, so each bad case differs from the good one-pixel picture in
 * a chosen spot.
 */
import { deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { assertCanonicalPng, reencodePng } from './canonical-png.ts';
import { PNG_SIGNATURE, writePngChunk } from './png-chunks.ts';
import { validateCapturePng } from './validate-capture-png.ts';

type Make = { width?: number; height?: number; depth?: number; colour?: number; interlace?: number };

/**
 * The defaults describe one RGB pixel of 8 bits a colour. Its unpacked row is therefore four
 * bytes: a filter byte and three colours, as in red.
 */
function header({ width = 1, height = 1, depth = 8, colour = 2, interlace = 0 }: Make = {}): Buffer {
  const data = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, depth, colour, 0, 0, interlace]);
  data.writeUInt32BE(width, 0);
  data.writeUInt32BE(height, 4);
  return writePngChunk('IHDR', data);
}
const pixels = (...row: number[]) => writePngChunk('IDAT', deflateSync(Buffer.from(row)));
const red = pixels(0, 255, 0, 0);
const comment = writePngChunk('tEXt', Buffer.from('Author\0Mina'));
const end = writePngChunk('IEND', Buffer.alloc(0));
const png = (...chunks: Buffer[]) => Buffer.concat([PNG_SIGNATURE, ...chunks]);

test('writes a screenshot anew with nothing but its pixels', async () => {
  const described = png(header(), comment, red, end);
  await expect(assertCanonicalPng(described)).rejects.toMatchObject({ code: 'INVALID_INPUT' });
  const canonical = await reencodePng(described);
  expect(await assertCanonicalPng(canonical)).toEqual({ width: 1, height: 1 });
  expect(canonical.includes('Mina')).toBe(false);
  await assertCanonicalPng(png(header(), red, end));
});

/**
 * Byte 45 lies in the packed pixels: 8 bytes of signature, 25 of IHDR and 8 of IDAT length and
 * type put the first data byte at 41. Buffer.concat has copied the chunks, so the flip leaves the
 * shared red intact for the other cases.
 */
const flipped = png(header(), red, end);
flipped.writeUInt8(flipped.readUInt8(45) ^ 1, 45);

test.each([
  ['a palette', png(header({ colour: 3 }), red, end)],
  ['16 bits a colour', png(header({ depth: 16 }), red, end)],
  ['interlacing', png(header({ interlace: 1 }), red, end)],
  ['8193 pixels a row', png(header({ width: 8193 }), red, end)],
  ['too many pixels', png(header({ width: 4097, height: 4097 }), red, end)],
  ['a flipped bit', flipped],
  ['bytes behind its end', png(header(), red, end, Buffer.alloc(1))],
  ['its pixels in two places', png(header(), red, comment, red, end)],
  ['a byte too many', png(header(), pixels(0, 255, 0, 0, 0), end)],
  ['a byte too few', png(header(), pixels(0, 255, 0), end)],
  ['an unknown row filter', png(header(), pixels(5, 255, 0, 0), end)],
  ['an unknown chunk that matters', png(header(), writePngChunk('PLTE', Buffer.alloc(3)), red, end)],
  ['no pixels', png(header(), end)],
  ['no end', png(header(), red)],
])('refuses a picture with %s', async (_, file) => {
  await expect(reencodePng(file)).rejects.toMatchObject({ code: 'CAPTURE_FAILED' });
});

test('a capture takes whole pictures only', () => {
  // The header claims 1080 by 2400 while the data holds a single pixel. This passes because
  // validateCapturePng reads the size from the header and doesn't unpack the rows.
  const whole = png(header({ width: 1080, height: 2400 }), comment, red, end);
  expect(validateCapturePng(whole.toString('base64'))).toEqual({ width: 1080, height: 2400 });
  // In order: the 12 bytes of IEND cut off, 12 bytes behind it, a side one above the limit of
  // 20,000, an IDAT without data, and pixels before the header.
  const broken = [
    whole.subarray(0, -12),
    Buffer.concat([whole, Buffer.alloc(12)]),
    png(header({ width: 20_001 }), red, end),
    png(header(), writePngChunk('IDAT', Buffer.alloc(0)), end),
    png(red, header(), end),
  ].map((file) => file.toString('base64'));
  for (const text of [...broken, `${whole.toString('base64')}\n`, '']) {
    expect(() => validateCapturePng(text)).toThrow('INSPECTOR_CAPTURE_FAILED');
  }
});
