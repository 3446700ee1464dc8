import { Button, Group, Paper, Stack, Text, ThemeIcon } from '@mantine/core';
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
    <Stack gap="lg">
      <Group wrap="nowrap" align="flex-start">
        <ThemeIcon size={44} radius="xl" variant="light" color={color}>
          <Icon size={22} aria-hidden />
        </ThemeIcon>
        <Stack gap={4}>
          <Text fw={700}>{heading}</Text>
          <Text size="sm" c="dimmed">
            {description}
          </Text>
        </Stack>
      </Group>
      <Paper radius="md" p="md" bg={`var(--mantine-color-${color}-light)`}>
        <Text size="sm">{message}</Text>
      </Paper>
      {note && (
        <Group gap={6} wrap="nowrap" align="flex-start" c="dimmed">
          <IconInfoCircle size={14} aria-hidden style={{ flex: 'none', marginTop: 2 }} />
          <Text size="xs">{note}</Text>
        </Group>
      )}
      <Group justify="flex-end">
        <Button onClick={onAction} data-autofocus>
          {actionLabel}
        </Button>
      </Group>
    </Stack>
  );
}
