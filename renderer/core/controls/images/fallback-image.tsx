import { useWindowEvent } from '@mantine/hooks';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { DesktopImage } from './desktop-image.tsx';

type Props = Omit<ComponentProps<'img'>, 'onError'> & { fallback: ReactNode };

/** Another content stands in while there is no image; one that failed is tried again on return to the window. */
export function FallbackImage({ fallback, src, ...image }: Props) {
  const [brokenSrc, setBrokenSrc] = useState<string>();
  useWindowEvent('focus', () => setBrokenSrc(undefined));
  if (!src || src === brokenSrc) return fallback;
  return <DesktopImage {...image} src={src} onError={() => setBrokenSrc(src)} />;
}
