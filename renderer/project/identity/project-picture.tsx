import { IconPhoto } from '@tabler/icons-react';
import type { ReactNode } from 'react';
import { FallbackImage } from '../../core/controls/images/fallback-image.tsx';
import './identity.css';

type Props = {
  src?: string;
  alt?: string;
  size: number;
  /** Stands in for a picture that is missing or cannot be loaded. */
  children?: ReactNode;
  className?: string;
};

/** The square frame in which a project's logo stands everywhere. */
export function ProjectPicture({ src, alt, size, children, className = '' }: Props) {
  const placeholder = children ?? <IconPhoto size={size / 2.2} stroke={1.5} role="img" aria-label={alt} />;
  return (
    <span
      className={`vostrel-project-picture ${className}`.trimEnd()}
      style={{ width: size, height: size, fontSize: size / 2.6 }}
    >
      <FallbackImage src={src} alt={alt} fallback={placeholder} />
    </span>
  );
}
