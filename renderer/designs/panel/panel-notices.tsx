import { Alert, Button, Group, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

type HiddenSelectionProps = { count: number; onClear?: (() => void) | undefined };

/** Selected designs that the tag filter hides would otherwise be deleted or joined unseen. */
export function HiddenSelection({ count, onClear }: HiddenSelectionProps) {
  const { t } = useTranslation();
  return (
    <Group gap="xs" data-design-selection-preserve>
      <Text size="sm">{t('workspace.hiddenSelection', { count })}</Text>
      {onClear && (
        <Button variant="subtle" size="compact-sm" onClick={onClear}>
          {t('workspace.clearHiddenSelection')}
        </Button>
      )}
    </Group>
  );
}

/** Somebody else has arranged the designs meanwhile, so the user's own changes can't be saved. */
export function LayoutConflict({ isPending, onDiscard }: { isPending: boolean; onDiscard: () => void }) {
  const { t } = useTranslation();
  return (
    <Alert color="yellow" role="alert" title={t('workspace.layout.conflictTitle')}>
      <div>{t('workspace.layout.conflictDescription')}</div>
      <Button variant="default" size="xs" mt="sm" disabled={isPending} onClick={onDiscard}>
        {t('workspace.layout.discard')}
      </Button>
    </Alert>
  );
}
