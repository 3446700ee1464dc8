import { Button, Group, Stack, Text } from '@mantine/core';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** Why nothing can run from here. */
  reason: string;
  /** Names the place where the user can go on. */
  label: string;
  onOpen: () => void;
  onCancel: () => void;
  children?: ReactNode;
};

/** What a dialog shows in place of a run that can't begin there. */
export function WayOn({ reason, label, onOpen, onCancel, children }: Props) {
  const { t } = useTranslation();
  const content = useRef<HTMLDivElement>(null);
  // It may take the place of a form under the user's hands: the next key must neither get lost nor press a button.
  useLayoutEffect(() => {
    if (isFocusLost()) content.current?.closest<HTMLElement>('[role="dialog"]')?.focus();
  }, []);
  return (
    <Stack ref={content}>
      <Text size="sm">{reason}</Text>
      {children}
      <Group justify="flex-end" gap="xs">
        <Button variant="default" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button data-autofocus onClick={onOpen}>
          {label}
        </Button>
      </Group>
    </Stack>
  );
}
