import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Picture } from '../../core/picture.ts';

/**
 * Makes a PNG of another size. Each step takes a moment in which the application answers nobody, so that others have
 * their turn in between.
 */
export async function shrinkPicture(picture: Picture, width: number, height: number): Promise<Buffer> {
  await nextTurn();
  const small = picture.resize(width, height, 'good');
  await nextTurn();
  return small.toPng();
}
