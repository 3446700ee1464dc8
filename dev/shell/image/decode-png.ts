import { inflateSync } from 'node:zlib';
import type { Pixels } from './pixels.ts';

const signatureLength = 8;
const channelsOf = new Map([
  [2, 3],
  [6, 4],
]);

/**
 * Decodes a picture in full colour, as phones take them, in half the time that the library needs: the application
 * waits for it. Nothing for any other kind.
 */
export function decodePng(file: Buffer): Pixels | undefined {
  const chunks = [...readChunks(file)];
  const header = chunks[0]?.data;
  const [depth, colourType = 0, , , interlace] = header?.subarray(8) ?? [];
  const channels = channelsOf.get(colourType);
  const isTransparent = chunks.some(({ type }) => type === 'tRNS');
  if (!header || !channels || depth !== 8 || interlace !== 0 || isTransparent) return undefined;

  const [width, height] = [header.readUInt32BE(0), header.readUInt32BE(4)];
  const length = width * channels;
  const packed = chunks.flatMap(({ type, data }) => (type === 'IDAT' ? data : []));
  const rows = inflateSync(Buffer.concat(packed), { chunkSize: (length + 1) * height + 1 });
  const data = Buffer.alloc(width * height * 4, 255);
  let above: Uint8Array = new Uint8Array(length);
  for (let y = 0; y < height; y += 1) {
    const start = y * (length + 1);
    const row = rows.subarray(start + 1, start + 1 + length);
    unfilter(rows[start] ?? 0, row, above, channels);
    above = row;
    let target = y * width * 4;
    if (channels === 4) data.set(row, target);
    else
      for (let x = 0; x < length; x += 3, target += 4) {
        data[target] = row[x] ?? 0;
        data[target + 1] = row[x + 1] ?? 0;
        data[target + 2] = row[x + 2] ?? 0;
      }
  }
  return { width, height, data };
}

function* readChunks(file: Buffer) {
  for (let start = signatureLength; start < file.length; ) {
    const end = start + 8 + file.readUInt32BE(start);
    yield { type: file.toString('latin1', start + 4, start + 8), data: file.subarray(start + 8, end) };
    // A check sum follows.
    start = end + 4;
  }
}

/**
 * A filter says how a row was told by its difference from what lies to the left and above. Each has a loop of its own,
 * as a picture has millions of these values.
 */
function unfilter(filter: number, row: Uint8Array, above: Uint8Array, channels: number): void {
  const { length } = row;
  const add = (x: number, expected: number) => {
    row[x] = (row[x] ?? 0) + expected;
  };
  if (filter === 1) for (let x = channels; x < length; x += 1) add(x, row[x - channels] ?? 0);
  else if (filter === 2) for (let x = 0; x < length; x += 1) add(x, above[x] ?? 0);
  else if (filter === 3)
    for (let x = 0; x < length; x += 1) add(x, ((row[x - channels] ?? 0) + (above[x] ?? 0)) >> 1);
  else if (filter === 4)
    for (let x = 0; x < length; x += 1)
      add(x, nearest(row[x - channels] ?? 0, above[x] ?? 0, above[x - channels] ?? 0));
}

function nearest(left: number, up: number, corner: number): number {
  const toLeft = Math.abs(up - corner);
  const toUp = Math.abs(left - corner);
  const toCorner = Math.abs(left + up - 2 * corner);
  if (toLeft <= toUp && toLeft <= toCorner) return left;
  return toUp <= toCorner ? up : corner;
}
