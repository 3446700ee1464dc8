import { useWindowEvent } from '@mantine/hooks';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { DesktopImage } from './desktop-image.tsx';

type Props = Omit<ComponentProps<'img'>, 'onError'> & { fallback: ReactNode };

/** Shows `fallback` while there is no image. One that failed is tried again when the user returns to the window. */
export function FallbackImage({ fallback, src, ...image }: Props) {
  const [brokenSrc, setBrokenSrc] = useState<string>();
  useWindowEvent('focus', () => setBrokenSrc(undefined));
  if (!src || src === brokenSrc) return fallback;
  return <DesktopImage {...image} src={src} onError={() => setBrokenSrc(src)} />;
}
