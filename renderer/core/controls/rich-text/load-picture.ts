import { resolveFileDeliveryUrl } from '../../transport/file-delivery.ts';

/** Shows a picture of rich text, which names stored files as the service does. */
export async function loadPicture(
  image: HTMLImageElement,
  source: string,
  signal: AbortSignal,
): Promise<void> {
  try {
    const url = source.startsWith('/api/file?') ? await resolveFileDeliveryUrl(source, signal) : source;
    if (url && !signal.aborted) image.src = url;
  } catch {
    // The picture's alternative text stands in its place.
  }
}
