/*
 * Builds a ZIP archive in memory: each file's header and deflated data go one after another, and
 * the directory that lists their offsets follows with the closing record.
 */
import { crc32, deflateRawSync } from 'node:zlib';

/** A ZIP archive of these files, in their order. */
export function zip(files: Record<string, string | Uint8Array>): Buffer {
  const locals: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [name, content] of Object.entries(files)) {
    const path = Buffer.from(name);
    const data = Buffer.from(content as string);
    const packed = deflateRawSync(data);
    // The local header and the directory entry share these 26 bytes. Fields left at zero include
    // the time of day and the length of extra data.
    const common = Buffer.alloc(26);
    common.writeUInt16LE(20, 0); // version 2.0
    common.writeUInt16LE(0x0800, 2); // names are UTF-8
    common.writeUInt16LE(8, 4); // deflated
    common.writeUInt16LE(0x21, 8); // 1 January 1980
    common.writeUInt32LE(crc32(data), 10);
    common.writeUInt32LE(packed.length, 14);
    common.writeUInt32LE(data.length, 18);
    common.writeUInt16LE(path.length, 22);
    const place = Buffer.alloc(14);
    // Where the file's local header starts: 0 for the first, then the length of all before it.
    place.writeUInt32LE(offset, 10);
    directory.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), common, place, path);
    const local = Buffer.concat([Buffer.from('PK\x03\x04'), common, path, packed]);
    locals.push(local);
    offset += local.length;
  }
  const list = Buffer.concat(directory);
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 0, 'latin1');
  // Both counts have 16 bits, so more than 65,535 files make the write throw.
  end.writeUInt16LE(locals.length, 8);
  end.writeUInt16LE(locals.length, 10);
  end.writeUInt32LE(list.length, 12);
  // By now the offset is the length of all files, which is where the directory starts.
  end.writeUInt32LE(offset, 16);
  return Buffer.concat([...locals, list, end]);
}
