import { Button, Group, Radio, Stack } from '@mantine/core';
import { useState } from 'react';
import type { DesignDeleteImpact } from '../core/data/designs/design-deletion.ts';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = {
  count: number;
  imageCount: number;
  impact: DesignDeleteImpact['impact'];
  onCancel?: () => void;
  /** Both callbacks reject when nothing was deleted. */
  onDeleteImages: () => Promise<unknown>;
  onDeleteItems: () => Promise<unknown>;
};

/** Lets the user choose whether the designs or only their images are deleted. */
export function DeleteDesignsDialog(props: Props) {
  const { count, imageCount, impact, onCancel, onDeleteImages, onDeleteItems } = props;
  const { t } = useTranslation();
  const [choice, setChoice] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const isReady = choice === 'items' || (choice === 'images' && imageCount > 0);

  async function remove(): Promise<void> {
    setIsBusy(true);
    try {
      await (choice === 'images' ? onDeleteImages() : onDeleteItems());
    } catch {
      // The failure has been shown; the user can choose again.
      setIsBusy(false);
    }
  }
  return (
    <Stack>
      <Radio.Group label={t('designs.delete.choicePrompt', { count })} value={choice} onChange={setChoice}>
        <Stack gap="sm" mt="sm">
          <Radio
            value="images"
            disabled={isBusy || imageCount === 0}
            label={t('designs.delete.imagesOnly')}
            description={
              imageCount > 0
                ? t('designs.delete.imagesOnlyDescription', { count: imageCount })
                : t('designs.delete.noImages')
            }
          />
          <Radio
            value="items"
            disabled={isBusy}
            label={t('designs.delete.items')}
            description={t('designs.delete.impact', impact)}
          />
        </Stack>
      </Radio.Group>
      <Group justify="flex-end" gap="xs">
        {onCancel && (
          <Button variant="default" data-autofocus disabled={isBusy} onClick={onCancel}>
            {t('common.cancel')}
          </Button>
        )}
        <Button color="red" loading={isBusy} disabled={!isReady} onClick={remove}>
          {t('common.delete')}
        </Button>
      </Group>
    </Stack>
  );
}
