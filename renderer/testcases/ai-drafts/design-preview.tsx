/*
 * Draws a button with a design's thumbnail and title that opens the large image. The button and
 * the window share one flag: a click sets it, closing clears it, and the window gets the design
 * only while it is set.
 */
import { IconZoomIn } from '@tabler/icons-react';
import { useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignThumbnail } from '../design-picker/design-thumbnail.tsx';
import { DesignImageModal } from './design-image-modal.tsx';

const block = 'vostrel-testcase-ai-step-design';

/** The screen that a drafted step happens on, to be looked at closely. */
export function DesignPreview({ design }: { design: Design }) {
  const { t } = useTranslation();
  // Held per preview, so each step opens its own window and starts with it closed.
  const [isOpen, setIsOpen] = useState(false);
  const { title } = design;
  return (
    <>
      <button
        type="button"
        className={block}
        aria-label={t('testcases.ai.designField.preview', { title })}
        onClick={() => setIsOpen(true)}
      >
        <DesignThumbnail imageUrl={design.imageUrl} />
        <span className={`${block}__text`}>
          <small>{t('testcases.ai.stepDesign')}</small>
          <span title={title}>{title}</span>
        </span>
        <IconZoomIn size={16} aria-hidden />
      </button>
      <DesignImageModal design={isOpen ? design : undefined} onClose={() => setIsOpen(false)} />
    </>
  );
}
