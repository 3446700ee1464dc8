import { Tooltip, UnstyledButton } from '@mantine/core';
import { useClipboard } from '@mantine/hooks';
import { notifications } from '@mantine/notifications';
import { IconCheck, IconCopy } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import './project-settings.css';

/** A title that has to be typed elsewhere, copied with one press. */
export function CopyableTitle({ title }: { title: string }) {
  const { t } = useTranslation();
  const clipboard = useClipboard({ timeout: 2000 });
  const Icon = clipboard.copied ? IconCheck : IconCopy;
  const copy = () => {
    clipboard.copy(title);
    notifications.show({ color: 'teal', message: t('settings.delete.copySuccess') });
  };
  return (
    <Tooltip label={t(clipboard.copied ? 'settings.delete.copiedTitle' : 'settings.delete.copyTitle')}>
      <UnstyledButton className="vostrel-project-delete__title" onClick={copy}>
        {title}
        <Icon size={14} aria-hidden />
      </UnstyledButton>
    </Tooltip>
  );
}
