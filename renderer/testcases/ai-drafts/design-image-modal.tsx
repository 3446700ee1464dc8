/*
 * Shows one design's image in a window whose opening follows from the design prop alone. A missing
 * image URL is passed on as undefined, with an icon and a text as the fallback.
 */
import { Modal, Text } from '@mantine/core';
import { IconPhotoOff } from '@tabler/icons-react';
import { FallbackImage } from '../../core/controls/images/fallback-image.tsx';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** None closes the window. */
  design: Pick<Design, 'title' | 'imageUrl'> | undefined;
  /**
   * The owner must answer by passing undefined as design; until then the window stays open.
   */
  onClose: () => void;
};

/**
 * The button in design-preview.tsx uses the same class prefix, so a rename touches both.
 */
const block = 'vostrel-testcase-ai-step-design';

/** A design as large as the window allows. */
export function DesignImageModal({ design, onClose }: Props) {
  const { t } = useTranslation();
  return (
    <Modal
      opened={design !== undefined}
      onClose={onClose}
      title={design?.title}
      size="min(1100px, calc(100vw - 32px))"
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      {design && (
        <FallbackImage
          src={design.imageUrl ?? undefined}
          alt={design.title}
          className={`${block}__image`}
          fallback={
            <Text className={`${block}__no-image`} c="dimmed">
              <IconPhotoOff size={32} stroke={1.5} aria-hidden />
              {t('testcases.ai.designField.noImage')}
            </Text>
          }
        />
      )}
    </Modal>
  );
}
