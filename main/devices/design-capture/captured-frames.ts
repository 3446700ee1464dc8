/*
 * Keeps the newest pictures of a screen in memory and gives them rising numbers. A caller passes
 * the number it saw last and gets a small JPEG if there is something newer, and can then fetch the
 * full-size picture by that number while it is kept. Previews are drawn on demand, so pictures
 * that nobody asks for cost no decoding.
 */
import type { DesignCaptureFramePreview } from '../../../shared/contracts/devices/design-capture.ts';
import type { DecodePicture } from '../../core/picture.ts';
import type { FramePng } from '../capture/parse-frame-png.ts';

type Frame = FramePng & { seq: number; capturedAt: number; preview?: DesignCaptureFramePreview | null };

const mostFrames = 5;
const previewBox = { width: 720, height: 1440 };
const previewQuality = 82;

/** The last distinct pictures of a screen, numbered from 1. */
export class CapturedFrames {
  readonly #decodePicture: DecodePicture;
  #frames: Frame[] = [];
  #seq = 0;

  constructor(decodePicture: DecodePicture) {
    this.#decodePicture = decodePicture;
  }

  add(png: FramePng): void {
    // Compared with the newest picture only: the screens A, A, B, A give three frames, not two.
    if (png.pngBase64 === this.#frames.at(-1)?.pngBase64) return;
    this.#seq += 1;
    this.#frames = [...this.#frames, { ...png, seq: this.#seq, capturedAt: Date.now() }].slice(-mostFrames);
  }

  /** The full-size picture with this number, as long as it is kept. */
  find(wanted: number): Omit<Frame, 'preview'> | undefined {
    const frame = this.#frames.find(({ seq }) => seq === wanted);
    if (!frame) return undefined;
    const { preview: _, ...whole } = frame;
    return whole;
  }

  /** A small copy of the newest picture, or null if the page has it already. */
  previewAfter(known: number): DesignCaptureFramePreview | null {
    const newest = this.#frames.at(-1);
    if (!newest || newest.seq <= known) return null;
    // A drawn preview stays with its frame, so asking again does not encode it again. A null is
    // not remembered, and decoding is tried anew on the next call.
    newest.preview ??= this.#draw(newest);
    return newest.preview;
  }

  clear(): void {
    // The numbering goes on after this, so an old number cannot come to mean a new picture.
    this.#frames = [];
  }

  #draw({ seq, capturedAt, pngBase64 }: Frame): DesignCaptureFramePreview | null {
    const picture = this.#decodePicture(Buffer.from(pngBase64, 'base64'));
    if (!picture) return null;
    // The tighter side decides, and nothing is enlarged. 1080 × 2400 gives min(1, 0.667, 0.6) =
    // 0.6 and so 648 × 1440; 600 × 800 stays as it is.
    const scale = Math.min(1, previewBox.width / picture.width, previewBox.height / picture.height);
    // Rounding down keeps the copy within the box, and the lower bound of 1 keeps a very narrow
    // picture from losing a side.
    const side = (length: number) => Math.max(1, Math.floor(length * scale));
    const small = scale < 1 ? picture.resize(side(picture.width), side(picture.height), 'good') : picture;
    const { width, height } = small;
    const dataUrl = `data:image/jpeg;base64,${small.toJpeg(previewQuality).toString('base64')}`;
    return { seq, capturedAt, width, height, dataUrl };
  }
}
