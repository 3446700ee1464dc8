import { DesignImagePreparationError } from './design-images.ts';
import { shrinkImage } from './shrink-image.ts';

/** What the worker answers: the smaller image, or why there is none. */
export type ShrinkReply = Blob | DesignImagePreparationError['code'];

self.onmessage = async ({ data }: MessageEvent<Blob>) => {
  const reply: ShrinkReply = await shrinkImage(data).catch((error) =>
    error instanceof DesignImagePreparationError ? error.code : 'optimization_failed',
  );
  self.postMessage(reply);
};
