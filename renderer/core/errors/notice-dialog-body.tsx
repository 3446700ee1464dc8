import { Button, FocusTrap, Group, Stack, Text, ThemeIcon } from '@mantine/core';
import { IconAlertTriangle, IconCircleCheck, IconInfoCircle, type TablerIcon } from '@tabler/icons-react';

type NoticeTone = 'error' | 'info' | 'success' | 'warning';

export const NOTICE_TONES: Record<NoticeTone, { color: string; icon: TablerIcon }> = {
  error: { color: 'red', icon: IconAlertTriangle },
  info: { color: 'blue', icon: IconInfoCircle },
  success: { color: 'green', icon: IconCircleCheck },
  warning: { color: 'orange', icon: IconAlertTriangle },
};

type Props = {
  heading: string;
  description: string;
  message: string;
  note?: string;
  actionLabel: string;
  onAction: () => void;
  tone?: NoticeTone;
};

/** At once, also in place of another notice, whose button may have had the focus. */
const takeFocus = (start: HTMLElement | null) => start?.focus({ preventScroll: true });

/** The message stands out; the texts that are the same in every notice are small and grey below it. */
export function NoticeDialogBody({
  heading,
  description,
  message,
  note,
  actionLabel,
  onAction,
  tone = 'info',
}: Props) {
  const { color, icon: Icon } = NOTICE_TONES[tone];
  return (
    <Stack gap="md">
      {/* Keys that were meant for the page behind close nothing unread. */}
      <FocusTrap.InitialFocus ref={takeFocus} />
      <Group wrap="nowrap" align="flex-start" gap="sm">
        <ThemeIcon size={32} radius="xl" variant="light" color={color}>
          <Icon size={18} aria-hidden />
        </ThemeIcon>
        <Text fw={600} pt={4}>
          {message}
        </Text>
      </Group>
      <Stack gap={4} c="dimmed" fz="xs">
        <div>{heading}</div>
        <div>{description}</div>
        {note && <div>{note}</div>}
      </Stack>
      <Group justify="flex-end">
        <Button onClick={onAction}>{actionLabel}</Button>
      </Group>
    </Stack>
  );
}
