import { createRequire } from 'node:module';
import { decodePng } from './decode-png.ts';
import type { Pixels } from './pixels.ts';

type Codecs = {
  PNG: {
    sync: { read(file: Buffer): Pixels; write(pixels: Pixels, options: { filterType: number }): Buffer };
  };
  jpegjs: {
    decode(file: Buffer, options: { maxMemoryUsageInMB: number }): Pixels;
    encode(pixels: Pixels, quality: number): Pixels;
  };
};

let loaded: Codecs | undefined;

/** The codecs that the browser library brings along; they take long to load and are seldom needed. */
function codecs(): Codecs {
  loaded ??= createRequire(import.meta.url)('playwright-core/lib/utilsBundle') as Codecs;
  return loaded;
}

const pngSignature = Buffer.from('89504e470d0a1a0a', 'hex');
const jpegSignature = Buffer.from('ffd8ff', 'hex');

export function isImage(file: Buffer): boolean {
  return startsWith(file, pngSignature) || startsWith(file, jpegSignature);
}

export function decode(file: Buffer): Pixels {
  if (startsWith(file, pngSignature)) return decodePng(file) ?? codecs().PNG.sync.read(file);
  return codecs().jpegjs.decode(file, { maxMemoryUsageInMB: 1024 });
}

/** Trying every filter for each row takes four times as long as the one that suits pictures best. */
const differenceToTheLeft = 1;

export function encodePng(pixels: Pixels): Buffer {
  return codecs().PNG.sync.write(pixels, { filterType: differenceToTheLeft });
}

export function encodeJpeg(pixels: Pixels, quality: number): Buffer {
  return codecs().jpegjs.encode(pixels, quality).data;
}

function startsWith(file: Buffer, signature: Buffer): boolean {
  return file.subarray(0, signature.length).equals(signature);
}
