import { resolveFileDeliveryUrl } from '../../transport/file-delivery.ts';

/**
 * Shows a picture of rich text, which names stored files as the service does. One from elsewhere isn't loaded, as
 * that would tell whoever wrote the text who reads it; its address stands in its place.
 */
export async function loadPicture(
  image: HTMLImageElement,
  source: string,
  signal: AbortSignal,
): Promise<void> {
  if (!source.startsWith('/api/file?')) {
    image.alt ||= source;
    return;
  }
  try {
    const url = await resolveFileDeliveryUrl(source, signal);
    if (url && !signal.aborted) image.src = url;
  } catch {
    // The picture's alternative text stands in its place.
  }
}
