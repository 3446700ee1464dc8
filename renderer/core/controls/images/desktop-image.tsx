import { type ComponentProps, useEffect, useState } from 'react';

/** Never loads, so that an image widget shows its own fallback. */
const brokenImage = 'data:image/png;base64,invalid';

/** An image that also takes the service's references of stored files. */
export function DesktopImage({ src, alt = '', className, ...image }: ComponentProps<'img'>) {
  const reference = src?.startsWith('/api/file?') ? src : undefined;
  const [delivery, setDelivery] = useState<{ reference: string; url: string }>();

  useEffect(() => {
    if (!reference) return undefined;
    const shown = new AbortController();
    const show = (url: string | undefined) => {
      if (url && !shown.signal.aborted) setDelivery({ reference, url });
    };
    resolve(reference, shown.signal).then(show, () => show(brokenImage));
    return () => shown.abort();
  }, [reference]);

  const deliveredUrl = delivery?.reference === reference ? delivery?.url : undefined;
  return (
    <img
      {...image}
      src={reference ? deliveredUrl : src}
      alt={alt}
      // Goes along with a copy, in which the address that loads would soon expire.
      data-reference={reference}
      className={['vostrel-desktop-image', className].filter(Boolean).join(' ')}
    />
  );
}

/** The login gate loads the theme, and with it this file. An import above would make it load the HTTP client too. */
async function resolve(reference: string, signal: AbortSignal): Promise<string | undefined> {
  const { resolveFileDeliveryUrl } = await import('../../transport/file-delivery.ts');
  return resolveFileDeliveryUrl(reference, signal);
}
