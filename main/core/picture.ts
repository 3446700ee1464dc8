/** A decoded picture, measured in its own pixels. */
export type Picture = {
  readonly width: number;
  readonly height: number;
  /** `best` takes longer, for pictures that are looked at closely. */
  resize(width: number, height: number, quality: 'good' | 'best'): Picture;
  toPng(): Buffer;
  /** Of a quality from 0 to 100. */
  toJpeg(quality: number): Buffer;
};

/** Answers nothing for bytes that are no picture. */
export type DecodePicture = (file: Buffer) => Picture | undefined;
