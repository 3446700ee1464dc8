import { Loader } from '@mantine/core';
import { IconPhoto } from '@tabler/icons-react';
import { useState } from 'react';
import { DesktopImage } from '../../core/controls/images/desktop-image.tsx';
import { thumbnailUrl } from '../../core/data/files/file-references.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isKnownImage } from './image-aspects.ts';

type Props = { imageUrl: string | null; width: number; height: number; onAspect: (aspect: number) => void };

/** A design's picture, or what is known about it. */
export function DesignNodeImage({ imageUrl, width, height, onAspect }: Props) {
  const { t } = useTranslation();
  const [state, setState] = useState<'loading' | 'loaded' | 'error'>('loading');
  // It is there again in a moment.
  const [isBack] = useState(() => isKnownImage(imageUrl));
  const isLoading = imageUrl !== null && state === 'loading';
  return (
    <>
      {imageUrl && (
        <DesktopImage
          className="vostrel-design-node__image"
          src={thumbnailUrl(imageUrl)}
          decoding="async"
          draggable={false}
          style={{ visibility: state === 'loaded' ? undefined : 'hidden' }}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            if (naturalWidth > 0 && naturalHeight > 0) onAspect(naturalWidth / naturalHeight);
            setState('loaded');
          }}
          onError={() => setState('error')}
        />
      )}
      {(!imageUrl || state !== 'loaded') && (
        <span
          className="vostrel-design-node__placeholder"
          style={{ fontSize: Math.min(14, Math.max(10, width / 18)) }}
        >
          {!(isBack && isLoading) && (
            <>
              <IconPhoto size={Math.max(32, Math.min(width, height) / 4)} stroke={1.5} aria-hidden />
              {t(state === 'error' ? 'designs.imageLoadFailed' : 'designs.imagePlaceholder')}
            </>
          )}
          {isLoading && <Loader size="xs" aria-label={t('designs.imageLoading')} />}
        </span>
      )}
    </>
  );
}
