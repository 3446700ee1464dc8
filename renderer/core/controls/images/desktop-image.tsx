import { useMergedRef } from '@mantine/hooks';
import { type ComponentProps, useEffect, useMemo, useRef, useState } from 'react';
import { findDeliveredAddress } from '../../transport/delivered-addresses.ts';
import { askInTurn } from './picture-turns.ts';

/** Never loads, so that an image widget shows its own fallback. */
const brokenImage = 'data:image/png;base64,invalid';

/** An image that also takes the service's references of stored files, and asks for their address when it is near. */
export function DesktopImage({ src, alt = '', className, ref, ...image }: ComponentProps<'img'>) {
  const reference = src?.startsWith('/api/file?') ? src : undefined;
  const known = useMemo(() => (reference ? findDeliveredAddress(reference) : undefined), [reference]);
  const [delivery, setDelivery] = useState<{ reference: string; url: string }>();
  const element = useRef<HTMLImageElement>(null);

  useEffect(() => {
    if (!reference || known || !element.current) return undefined;
    const shown = new AbortController();
    const show = (url: string | undefined) => {
      if (url && !shown.signal.aborted) setDelivery({ reference, url });
    };
    const giveUpTurn = askInTurn(element.current, () =>
      resolve(reference, shown.signal).then(show, () => show(brokenImage)),
    );
    return () => {
      giveUpTurn();
      shown.abort();
    };
  }, [reference, known]);

  const deliveredUrl = delivery?.reference === reference ? delivery?.url : known;
  return (
    <img
      {...image}
      ref={useMergedRef(element, ref)}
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
