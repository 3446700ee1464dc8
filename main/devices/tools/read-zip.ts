import { promisify } from 'node:util';
import { inflateRaw } from 'node:zlib';

export type ZipEntry = {
  name: string;
  /** The unpacked size, according to the archive. */
  size: number;
  read: () => Promise<Buffer>;
};

const inflate = promisify(inflateRaw);
const endRecord = Buffer.from('PK\x05\x06');

/** The entries of a ZIP archive, in its order; each is unpacked when it is read. */
export function readZip(archive: Buffer): ZipEntry[] {
  const end = archive.lastIndexOf(endRecord);
  if (end < 0) throw new Error('Not a ZIP archive');
  const count = archive.readUInt16LE(end + 10);
  let place = archive.readUInt32LE(end + 16);
  return Array.from({ length: count }, () => {
    const nameEnd = place + 46 + archive.readUInt16LE(place + 28);
    const entry = describeEntry(archive, place, nameEnd);
    place = nameEnd + archive.readUInt16LE(place + 30) + archive.readUInt16LE(place + 32);
    return entry;
  });
}

function describeEntry(archive: Buffer, place: number, nameEnd: number): ZipEntry {
  const isPacked = archive.readUInt16LE(place + 10) !== 0;
  const packedSize = archive.readUInt32LE(place + 20);
  const size = archive.readUInt32LE(place + 24);
  const header = archive.readUInt32LE(place + 42);
  return {
    name: archive.toString('utf8', place + 46, nameEnd),
    size,
    async read() {
      // The entry's own header may be longer than its copy in the directory.
      const start = header + 30 + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28);
      const data = archive.subarray(start, start + packedSize);
      return isPacked ? inflate(data, { maxOutputLength: Math.max(size, 1) }) : data;
    },
  };
}
