import { isFileReference } from '../data/files/file-references.ts';
import { resolveFileDeliveryUrl } from '../transport/file-delivery.ts';

/**
 * Shows a picture of rich text that is stored with the service. One from elsewhere isn't loaded, as its server would
 * learn who reads the text; its address is shown instead.
 */
export async function loadPicture(
  image: HTMLImageElement,
  source: string,
  signal: AbortSignal,
): Promise<void> {
  if (source.startsWith('data:image/')) {
    image.src = source;
    return;
  }
  if (!isFileReference(source)) {
    image.alt ||= source;
    return;
  }
  // Goes along with a copy of the text, in which the address that loads would soon expire.
  image.dataset.reference = source;
  try {
    const url = await resolveFileDeliveryUrl(source, signal);
    if (url && !signal.aborted) image.src = url;
  } catch {
    // The picture's alternative text stands in its place.
  }
}
