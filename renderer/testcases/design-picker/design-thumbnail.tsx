import { Image } from '@mantine/core';
import { IconPhoto } from '@tabler/icons-react';
import { useState } from 'react';
import { thumbnailUrl } from '../../core/data/files/file-references.ts';
import './design-thumbnail.css';

/** A design's small picture, whole; a sign in its place when there is none or it can't be shown. */
export function DesignThumbnail({ imageUrl }: { imageUrl: string | null }) {
  const [failedUrl, setFailedUrl] = useState<string>();
  const isShown = imageUrl && imageUrl !== failedUrl;
  return (
    <span className="vostrel-testcase-design-thumbnail">
      {isShown ? (
        <Image
          src={thumbnailUrl(imageUrl)}
          alt=""
          decoding="async"
          draggable={false}
          onError={() => setFailedUrl(imageUrl)}
        />
      ) : (
        <IconPhoto size={22} stroke={1.5} aria-hidden />
      )}
    </span>
  );
}
