import { MAX_IMAGE_BYTES } from '../../../../shared/contracts/channels/image-upload.ts';
import { DESIGN_IMAGE_PREPARATION, DesignImagePreparationError, webpFileName } from './design-images.ts';
import type { ShrinkReply } from './shrink-image.worker.ts';
import ShrinkImageWorker from './shrink-image.worker.ts?worker&inline';

export type OptimizedDesignImage = {
  /** The source itself, or a smaller one made of it. */
  file: File;
  originalBytes: number;
  optimized: boolean;
  /** Only the first picture of an animation is left. */
  flattenedAnimation: boolean;
};

/** Makes an image small enough to be uploaded. */
export async function optimizeDesignImage(source: File): Promise<OptimizedDesignImage> {
  const { size: originalBytes, type, name, lastModified } = source;
  if (originalBytes === 0 || originalBytes > DESIGN_IMAGE_PREPARATION.sourceMaxBytes)
    throw new DesignImagePreparationError('source_too_large');
  if (originalBytes <= MAX_IMAGE_BYTES)
    return { file: source, originalBytes, optimized: false, flattenedAnimation: false };

  const reply = await shrinkAside(source);
  if (typeof reply === 'string') throw new DesignImagePreparationError(reply);
  const file = new File([reply], webpFileName(name), { type: reply.type, lastModified });
  return { file, originalBytes, optimized: true, flattenedAnimation: type === 'image/gif' };
}

/**
 * Shrinks the image in a worker: drawing a large one would freeze the window, and its memory is free again with the
 * worker's end.
 */
async function shrinkAside(source: File): Promise<ShrinkReply> {
  const worker = new ShrinkImageWorker();
  try {
    return await new Promise<ShrinkReply>((resolve) => {
      worker.onmessage = ({ data }: MessageEvent<ShrinkReply>) => resolve(data);
      worker.onerror = () => resolve('optimization_failed');
      worker.postMessage(source);
    });
  } finally {
    worker.terminate();
  }
}
