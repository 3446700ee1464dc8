/*
 * Turns the bytes of an image file into a picture that can be resized and encoded, or undefined if
 * Electron cannot decode them.
 */
import { type NativeImage, nativeImage } from 'electron';
import type { DecodePicture, Picture } from '../../core/picture.ts';

export const decodePicture: DecodePicture = (file) => {
  // Otherwise a display's sharpness would count into the picture's size.
  const image = nativeImage.createFromBuffer(file, { scaleFactor: 1 });
  return image.isEmpty() ? undefined : toPicture(image);
};

function toPicture(image: NativeImage): Picture {
  return {
    ...image.getSize(),
    // Each resize wraps a new image, so the original picture keeps its size.
    resize: (width, height, quality) => toPicture(image.resize({ width, height, quality })),
    toPng: () => image.toPNG(),
    toJpeg: (quality) => image.toJPEG(quality),
  };
}
