import type { RichTextEditorLabels } from '@mantine/tiptap';
import { useMemo } from 'react';
import { useTranslation } from '../language/use-translation.ts';

/** The toolbar's texts, which the widget kit has in English only. */
export function useRichTextLabels(): Partial<RichTextEditorLabels> {
  const { t } = useTranslation();
  return useMemo(() => {
    const heading = (level: number) => t('richText.heading', { level });
    return {
      boldControlLabel: t('richText.bold'),
      italicControlLabel: t('richText.italic'),
      strikeControlLabel: t('richText.strike'),
      clearFormattingControlLabel: t('richText.clearFormatting'),
      codeControlLabel: t('richText.code'),
      h1ControlLabel: heading(1),
      h2ControlLabel: heading(2),
      h3ControlLabel: heading(3),
      h4ControlLabel: heading(4),
      blockquoteControlLabel: t('richText.quote'),
      hrControlLabel: t('richText.rule'),
      bulletListControlLabel: t('richText.bulletList'),
      orderedListControlLabel: t('richText.numberedList'),
      linkControlLabel: t('richText.link'),
      unlinkControlLabel: t('richText.unlink'),
      linkEditorInputLabel: t('richText.linkAddress'),
      linkEditorExternalLink: t('richText.linkInNewWindow'),
      linkEditorInternalLink: t('richText.linkInSameWindow'),
      linkEditorSave: t('common.save'),
    };
  }, [t]);
}
