import { Button, Group, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { count: number; onClear?: (() => void) | undefined };

/** Selected designs that the tag filter hides would otherwise be deleted or joined unseen. */
export function HiddenSelection({ count, onClear }: Props) {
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
