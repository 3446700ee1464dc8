import { Group, Loader, Text } from '@mantine/core';
import { useState } from 'react';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { PreparationStep } from './begin-discovery.ts';

/** Says what a start is waiting for. The dialog closes by itself. */
export function PreparationDialog({ step }: { step: PreparationStep | undefined }) {
  const { t } = useTranslation();
  // The last text stays while the dialog fades.
  const [shown, setShown] = useState(step);
  if (step && step !== shown) setShown(step);
  return (
    <AppModal
      opened={step !== undefined}
      onClose={() => {}}
      title={t('discoveryPreparation.title')}
      withCloseButton={false}
      closeOnEscape={false}
      closeOnClickOutside={false}
      size="sm"
    >
      <Group wrap="nowrap" align="flex-start" role="status" mih="3lh">
        <Loader size="sm" flex="none" aria-hidden />
        <Text size="sm">{shown && t(`discoveryPreparation.${shown}`)}</Text>
      </Group>
    </AppModal>
  );
}
