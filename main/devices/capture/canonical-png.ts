import { promisify } from 'node:util';
import { deflate, inflate } from 'node:zlib';
import { ArtifactUploadError } from '../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import { ARTIFACT_KINDS } from '../../../shared/contracts/mobile-runs/artifacts.ts';
import { PNG_SIGNATURE, type PngChunk, readPngChunks, writePngChunk } from './png-chunks.ts';

const { maxBytes } = ARTIFACT_KINDS.SCREENSHOT;
const mostChunks = 10_000;
const longestSide = 8192;
const mostPixels = 16_777_216;
const bytesPerPixel = new Map([
  [2, 3],
  [6, 4],
]);

type PngContent = {
  /** The data of the header chunk. */
  header: Buffer;
  /** The rows as PNG stores them, each after the number of its filter. */
  decoded: Buffer;
  width: number;
  height: number;
};

/** Makes sure that a stored or sent screenshot holds its pixels and nothing else. */
export async function assertCanonicalPng(file: Buffer): Promise<{ width: number; height: number }> {
  try {
    const { width, height } = await parsePngStrict(file, true);
    return { width, height };
  } catch (cause) {
    throw new ArtifactUploadError('INVALID_INPUT', false, { cause });
  }
}

/** Rewrites a screenshot from its pixels alone, so that nothing else that the device put into the file is passed on. */
export async function reencodePng(file: Buffer): Promise<Buffer> {
  try {
    const { header, decoded } = await parsePngStrict(file, false);
    const canonical = Buffer.concat([
      PNG_SIGNATURE,
      writePngChunk('IHDR', header),
      writePngChunk('IDAT', await promisify(deflate)(decoded)),
      writePngChunk('IEND', Buffer.alloc(0)),
    ]);
    refuseUnless(canonical.length <= maxBytes);
    return canonical;
  } catch (cause) {
    throw new ArtifactUploadError('CAPTURE_FAILED', false, { cause });
  }
}

/** Reads a PNG of a screen to its last row. When strict, it may hold nothing but header, pixels and end. */
export async function parsePngStrict(file: Buffer, isStrict: boolean): Promise<PngContent> {
  refuseUnless(file.length <= maxBytes);
  const chunks: PngChunk[] = [];
  for (const chunk of readPngChunks(file)) {
    refuseUnless(chunks.length < mostChunks);
    chunks.push(chunk);
  }
  refuseUnless(chunks.every(({ type, isIntact }) => /^[A-Za-z]{4}$/.test(type) && isIntact()));

  const [{ type: firstType, data: header } = refuse(), ...rest] = chunks;
  const end = rest.pop();
  refuseUnless(firstType === 'IHDR' && end?.type === 'IEND' && end.data.length === 0);
  const firstPixels = rest.findIndex(({ type }) => type === 'IDAT');
  const lastPixels = rest.findLastIndex(({ type }) => type === 'IDAT');
  const pixels = firstPixels < 0 ? refuse() : rest.splice(firstPixels, lastPixels - firstPixels + 1);
  refuseUnless(pixels.every(({ type, data }) => type === 'IDAT' && data.length > 0));
  // A chunk whose name begins in lower case is optional; any other would change the picture.
  refuseUnless(rest.every(({ type }) => !isStrict && /^[a-z]/.test(type)));

  const { width, height, rowLength } = readHeader(header);
  const size = rowLength * height;
  const decoded = await promisify(inflate)(Buffer.concat(pixels.map(({ data }) => data)), {
    maxOutputLength: size,
  });
  refuseUnless(decoded.length === size);
  for (let row = 0; row < size; row += rowLength) refuseUnless((decoded[row] ?? 5) <= 4);
  return { header: Buffer.from(header), decoded, width, height };
}

function readHeader(header: Buffer): { width: number; height: number; rowLength: number } {
  refuseUnless(header.length === 13);
  const [width, height] = [header.readUInt32BE(0), header.readUInt32BE(4)];
  refuseUnless(width >= 1 && width <= longestSide && height >= 1 && height <= longestSide);
  refuseUnless(width * height <= mostPixels);
  const [depth, colourType = 0, compression, filter, interlace] = header.subarray(8);
  refuseUnless(depth === 8 && compression === 0 && filter === 0 && interlace === 0);
  return { width, height, rowLength: 1 + width * (bytesPerPixel.get(colourType) ?? refuse()) };
}

function refuse(): never {
  throw new Error('Not an acceptable PNG');
}

function refuseUnless(condition: boolean): asserts condition {
  if (!condition) refuse();
}
