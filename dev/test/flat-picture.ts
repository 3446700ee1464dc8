import { setImmediate as nextTurn } from 'node:timers/promises';
import { deflateSync } from 'node:zlib';
import type { DecodePicture, Picture } from '../../main/core/picture.ts';
import { parseFramePng } from '../../main/devices/capture/parse-frame-png.ts';
import { PNG_SIGNATURE, writePngChunk } from '../../main/devices/capture/png-chunks.ts';

/** Stands in for the shell's pictures, which need a window system: right in size, and black. */
export const decodeFlatPicture: DecodePicture = (file) => {
  const frame = parseFramePng(file.toString('base64'));
  return frame && flatPicture(frame.width, frame.height);
};

const flatPicture = (width: number, height: number): Picture => ({
  width,
  height,
  resize: flatPicture,
  toPng() {
    const header = Buffer.alloc(13);
    header.writeUInt32BE(width);
    header.writeUInt32BE(height, 4);
    // One bit a pixel.
    header.writeUInt8(1, 8);
    const rows = Buffer.alloc((Math.ceil(width / 8) + 1) * height);
    return Buffer.concat([
      PNG_SIGNATURE,
      writePngChunk('IHDR', header),
      writePngChunk('IDAT', deflateSync(rows)),
      writePngChunk('IEND', Buffer.alloc(0)),
    ]);
  },
  toJpeg: () => Buffer.alloc(0),
});

/** A preview is made small in several turns. */
export async function letPicturesShow(): Promise<void> {
  for (let turn = 0; turn < 10; turn += 1) await nextTurn();
}
