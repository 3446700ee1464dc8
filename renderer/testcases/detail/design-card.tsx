/*
 * Shows a linked design's picture and title, as a button when onOpen is given and otherwise as a
 * plain box.
 */
import type { DesignRef } from '../../core/data/test-cases/test-case-records.ts';
import { DesignThumbnail } from '../design-picker/design-thumbnail.tsx';

type Props = { design: DesignRef; onOpen?: () => void };

export function DesignCard({ design, onOpen }: Props) {
  // Built once for both forms, so that they differ only in the element around it.
  const content = (
    <>
      <DesignThumbnail imageUrl={design.imageUrl} />
      <span title={design.title}>{design.title}</span>
    </>
  );
  const className = 'vostrel-testcase-detail-view__design';
  // Without an action there is no button, so the keyboard doesn't stop at something that does
  // nothing.
  if (!onOpen) return <div className={className}>{content}</div>;
  return (
    <button type="button" className={className} onClick={onOpen}>
      {content}
    </button>
  );
}
