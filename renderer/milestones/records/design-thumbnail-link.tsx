/*
 * Shows a design's thumbnail with its title as one button, and hands the path of the design in the
 * project's workspace to onNavigate when it is pressed.
 */
import { IconZoomIn } from '@tabler/icons-react';
import type { DesignRef } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { DesignThumbnail } from '../../testcases/design-picker/design-thumbnail.tsx';
import './test-record.css';

type Props = {
  design: DesignRef;
  projectId: string;
  /** Receives an in-app path. */
  onNavigate: (path: string) => void;
};

/** A design's picture that leads to the design. */
export function DesignThumbnailLink({ design, projectId, onNavigate }: Props) {
  const { t } = useTranslation();
  // Both ids are encoded, or a character such as a slash would split the path: an id "a/b" becomes
  // "a%2Fb" and stays one segment.
  const path = `/projects/${encodeURIComponent(projectId)}/workspace/${encodeURIComponent(design.id)}`;
  return (
    <button type="button" className="vostrel-test-record__design" onClick={() => onNavigate(path)}>
      <DesignThumbnail imageUrl={design.imageUrl} />
      <span className="vostrel-test-record__design-overlay">
        <IconZoomIn size={18} aria-hidden />
        {t('designs.details')}
      </span>
      <span
        className="vostrel-test-record__design-title"
        title={design.title}
        lang={writtenLanguage(design.title)}
      >
        {design.title}
      </span>
    </button>
  );
}
