import { crc32 } from 'node:zlib';

export const PNG_SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);

export type PngChunk = {
  type: string;
  data: Buffer;
  /** Where the next chunk begins. */
  end: number;
  isIntact: () => boolean;
};

/** Walks the chunks of a PNG file, and fails where one reaches beyond its end. */
export function* readPngChunks(file: Buffer): Generator<PngChunk> {
  if (!file.subarray(0, PNG_SIGNATURE.length).equals(PNG_SIGNATURE)) throw new Error('Not a PNG file');
  let start = PNG_SIGNATURE.length;
  while (start < file.length) {
    const dataEnd = start + 8 + (file.length - start < 12 ? file.length : file.readUInt32BE(start));
    if (dataEnd + 4 > file.length) throw new Error('A PNG chunk is cut off');
    const named = file.subarray(start + 4, dataEnd);
    yield {
      type: named.toString('latin1', 0, 4),
      data: named.subarray(4),
      end: dataEnd + 4,
      isIntact: () => crc32(named) === file.readUInt32BE(dataEnd),
    };
    start = dataEnd + 4;
  }
}

export function writePngChunk(type: string, data: Uint8Array): Buffer {
  const chunk = Buffer.alloc(data.length + 12);
  chunk.writeUInt32BE(data.length);
  chunk.write(type, 4, 'latin1');
  chunk.set(data, 8);
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), data.length + 8);
  return chunk;
}
