import { Anchor, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { RunPart } from './use-missing-parts.ts';

type Props = { part: RunPart; onOpen: (part: RunPart) => void };

/** For whoever meant another kind of test than the dialog's: says what that needs, and leads there. */
export function OtherWayOn({ part, onOpen }: Props) {
  const { t } = useTranslation();
  return (
    <div>
      <Text size="sm" c="dimmed">
        {t(`desktopRun.missing.${part}`)}
      </Text>
      <Anchor component="button" type="button" size="sm" onClick={() => onOpen(part)}>
        {t(`desktopRun.openMissing.${part}`)}
      </Anchor>
    </div>
  );
}
