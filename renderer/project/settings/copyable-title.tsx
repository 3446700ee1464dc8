/*
 * Shows a title as a button that puts it on the clipboard. The result of the copy drives both the
 * notice and, through isCopied, the icon and tooltip.
 */
import { Tooltip, UnstyledButton } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { IconCheck, IconCopy } from '@tabler/icons-react';
import { useCopy } from '../../core/controls/use-copy.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './project-settings.css';

/** A title that has to be typed elsewhere, copied with one press. */
export function CopyableTitle({ title }: { title: string }) {
  const { t } = useTranslation();
  const { copy, isCopied } = useCopy(2000);
  const Icon = isCopied ? IconCheck : IconCopy;
  const copyTitle = async () => {
    // The notice depends on what copy resolves to, so an attempt that yields false passes without
    // a success message.
    if (await copy(title)) notifications.show({ color: 'teal', message: t('settings.delete.copySuccess') });
  };
  return (
    <Tooltip label={t(isCopied ? 'settings.delete.copiedTitle' : 'settings.delete.copyTitle')}>
      <UnstyledButton className="vostrel-project-delete__title" onClick={copyTitle}>
        {title}
        <Icon size={14} aria-hidden />
      </UnstyledButton>
    </Tooltip>
  );
}
