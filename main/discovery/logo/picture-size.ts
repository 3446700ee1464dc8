import { PNG_SIGNATURE } from '../../devices/capture/png-chunks.ts';

const jpegStart = Buffer.from([0xff, 0xd8]);
/** These markers lie among those of frame headers, but begin other tables. */
const otherTables = [0xc4, 0xc8, 0xcc];

/** Reads how large a PNG or JPEG becomes once it is decoded. Nothing for any other file. */
export function readPictureSize(file: Buffer): { width: number; height: number } | undefined {
  if (file.length >= 24 && file.subarray(0, 8).equals(PNG_SIGNATURE)) {
    return { width: file.readUInt32BE(16), height: file.readUInt32BE(20) };
  }
  if (!file.subarray(0, 2).equals(jpegStart)) return undefined;
  for (let place = 2; place + 9 <= file.length; place += 2 + file.readUInt16BE(place + 2)) {
    const marker = file.readUInt8(place + 1);
    if (marker >= 0xc0 && marker <= 0xcf && !otherTables.includes(marker)) {
      return { width: file.readUInt16BE(place + 7), height: file.readUInt16BE(place + 5) };
    }
  }
  return undefined;
}
