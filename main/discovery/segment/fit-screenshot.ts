import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import type { DecodePicture } from '../../core/picture.ts';
import { ensure } from '../run/ensure.ts';
import { shrinkPicture } from '../run/shrink-picture.ts';

/** Shrinks a little further than necessary by size alone, as small pictures take more bytes for each pixel. */
const step = 0.9;

/**
 * Shrinks a screenshot that is too large for the service, such as one full of photos. The same screenshot always gives
 * the same picture, as screens are recognised by it.
 */
export async function fitScreenshot(
  capture: ScreenCapture,
  decodePicture: DecodePicture,
): Promise<ScreenCapture> {
  const size = Buffer.byteLength(capture.screenshotBase64, 'base64');
  if (size <= DISCOVERY_LIMITS.imageBytes) return capture;
  const picture = decodePicture(Buffer.from(capture.screenshotBase64, 'base64'));
  ensure(picture !== undefined, 'PAYLOAD_TOO_LARGE');
  for (let scale = step * Math.sqrt(DISCOVERY_LIMITS.imageBytes / size); ; scale *= step) {
    const [width = 1, height = 1] = [picture.width, picture.height].map((side) =>
      Math.max(1, Math.floor(side * scale)),
    );
    const png = await shrinkPicture(picture, width, height);
    if (png.length > DISCOVERY_LIMITS.imageBytes) continue;
    return {
      ...capture,
      screenshotBase64: png.toString('base64'),
      screenshotWidth: width,
      screenshotHeight: height,
    };
  }
}
