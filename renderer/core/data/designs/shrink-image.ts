import { DESIGN_IMAGE_PREPARATION, DesignImagePreparationError } from './design-images.ts';

const { targetBytes, scaleFactor, rounds, qualities } = DESIGN_IMAGE_PREPARATION;
/** WebP has no longer sides, and the encoder cuts off what lies beyond. */
const longestSide = 16_383;

/** Encodes an image anew until it is small enough to be uploaded, losing as little size and quality as possible. */
export async function shrinkImage(source: Blob): Promise<Blob> {
  const bitmap = await decode(source);
  try {
    let scale = Math.min(1, longestSide / Math.max(bitmap.width, bitmap.height));
    for (let round = 0; round < rounds; round += 1, scale *= scaleFactor) {
      const canvas = draw(bitmap, scale);
      for (const quality of qualities) {
        const encoded = await encode(canvas, quality);
        if (encoded.size <= targetBytes) return encoded;
      }
      // Frees its memory before the next one is drawn.
      canvas.width = 1;
      canvas.height = 1;
    }
  } finally {
    bitmap.close();
  }
  throw new DesignImagePreparationError('optimization_failed');
}

async function decode(source: Blob): Promise<ImageBitmap> {
  try {
    return await createImageBitmap(source);
  } catch {
    throw new DesignImagePreparationError('decode_failed');
  }
}

function draw(bitmap: ImageBitmap, scale: number): OffscreenCanvas {
  const width = Math.max(1, Math.round(bitmap.width * scale));
  const height = Math.max(1, Math.round(bitmap.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new DesignImagePreparationError('optimization_failed');
  context.imageSmoothingQuality = 'high';
  context.drawImage(bitmap, 0, 0, width, height);
  return canvas;
}

async function encode(canvas: OffscreenCanvas, quality: number): Promise<Blob> {
  const encoded = await canvas.convertToBlob({ type: 'image/webp', quality }).catch(() => undefined);
  // A platform without this encoder answers with another type.
  if (encoded?.type !== 'image/webp') throw new DesignImagePreparationError('optimization_failed');
  return encoded;
}
