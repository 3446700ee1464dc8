import { readFileSync } from 'node:fs';
import type { NativeImage as ElectronImage, ResizeOptions, Size } from 'electron';
import { decode, encodeJpeg, encodePng, isImage } from './image/codecs.ts';
import type { Pixels } from './image/pixels.ts';
import { resize } from './image/resize.ts';

type Offered = 'getSize' | 'isEmpty' | 'toPNG' | 'toJPEG' | 'toDataURL' | 'toBitmap' | 'isTemplateImage';

/** An image, decoded when somebody looks at it: most are only handed on. */
export class NativeImage implements Pick<ElectronImage, Offered> {
  readonly #isTemplate: boolean;
  #read: () => Pixels | undefined;
  #decoded: Pixels | undefined;

  constructor(read: () => Pixels | undefined, isTemplate = false) {
    this.#read = read;
    this.#isTemplate = isTemplate;
  }

  getSize(): Size {
    const { width, height } = this.#pixels();
    return { width, height };
  }

  isEmpty(): boolean {
    return this.#pixels().width === 0;
  }

  resize({ width, height }: ResizeOptions): NativeImage {
    return new NativeImage(() => {
      const pixels = this.#pixels();
      const scale = (width ?? 0) / pixels.width || (height ?? 0) / pixels.height || 1;
      return resize(
        pixels,
        width ?? Math.round(pixels.width * scale),
        height ?? Math.round(pixels.height * scale),
      );
    });
  }

  toPNG(): Buffer {
    return encodePng(this.#pixels());
  }

  toJPEG(quality: number): Buffer {
    return encodeJpeg(this.#pixels(), quality);
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  toBitmap(): Buffer {
    return swapRedAndBlue(this.#pixels().data);
  }

  isTemplateImage(): boolean {
    return this.#isTemplate;
  }

  #pixels(): Pixels {
    this.#decoded ??= this.#read() ?? { width: 0, height: 0, data: Buffer.alloc(0) };
    return this.#decoded;
  }
}

export const nativeImage = {
  createEmpty: () => new NativeImage(() => undefined),
  createFromBuffer: (file: Buffer) => new NativeImage(() => (isImage(file) ? decode(file) : undefined)),
  /** The name says whether an image is only a shape, for macOS to draw in the colour of its menu bar. */
  createFromPath: (path: string) =>
    new NativeImage(() => decode(readFileSync(path)), path.endsWith('Template.png')),
  createFromDataURL: (url: string) =>
    nativeImage.createFromBuffer(Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')),
  /** Raw pixels come as blue, green, red and alpha, as the shell's own images have them on these machines. */
  createFromBitmap: (bitmap: Buffer, { width, height }: Size) =>
    new NativeImage(() => ({ width, height, data: swapRedAndBlue(bitmap) })),
};

function swapRedAndBlue(pixels: Buffer): Buffer {
  const swapped = Buffer.from(pixels);
  for (let start = 0; start < swapped.length; start += 4) {
    swapped[start] = pixels[start + 2] ?? 0;
    swapped[start + 2] = pixels[start] ?? 0;
  }
  return swapped;
}
