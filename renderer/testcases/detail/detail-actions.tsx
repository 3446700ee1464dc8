import { Button, Loader, Text, Tooltip } from '@mantine/core';
import { IconPencil, IconPlayerPlay, IconTrash } from '@tabler/icons-react';
import { useState } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';

export type DetailActionsProps = {
  onRun?: () => void;
  runDisabled?: boolean;
  /** Names the device that a run would use. */
  runDeviceLabel?: string;
  /** While its promise is pending the button shows that something is coming. */
  onEdit?: () => unknown;
  onDelete?: () => void;
  /** The service has not confirmed the deletion yet. */
  isDeleting?: boolean;
};

export function DetailActions(props: DetailActionsProps) {
  const { onRun, runDisabled = false, runDeviceLabel, onEdit, onDelete, isDeleting = false } = props;
  const { t } = useTranslation();
  const [isOpening, setIsOpening] = useState(false);

  async function edit(): Promise<void> {
    if (isOpening) return;
    setIsOpening(true);
    try {
      await onEdit?.();
    } finally {
      setIsOpening(false);
    }
  }
  return (
    <>
      {onRun && runDeviceLabel && (
        <Text size="xs" c="dimmed">
          {runDeviceLabel}
        </Text>
      )}
      {onRun && (
        <Tooltip label={t('desktopWorkspace.readOnly')} disabled={!runDisabled}>
          {/* A disabled button shows no tooltip of its own. */}
          <span>
            <Button
              size="xs"
              leftSection={<IconPlayerPlay size={15} aria-hidden />}
              disabled={runDisabled}
              aria-description={runDisabled ? t('desktopWorkspace.readOnly') : undefined}
              onClick={onRun}
            >
              {t('testcases.detail.run')}
            </Button>
          </span>
        </Tooltip>
      )}
      {(onEdit || onDelete) && (
        <>
          <Button
            size="xs"
            variant="default"
            // A disabled button would lose the focus.
            leftSection={isOpening ? <Loader size={15} /> : <IconPencil size={15} aria-hidden />}
            aria-busy={isOpening}
            disabled={!onEdit}
            onClick={edit}
          >
            {t('common.edit')}
          </Button>
          <Button
            size="xs"
            variant="default"
            leftSection={isDeleting ? <Loader size={15} /> : <IconTrash size={15} aria-hidden />}
            aria-busy={isDeleting}
            disabled={!onDelete}
            onClick={isDeleting ? undefined : onDelete}
          >
            {t('common.delete')}
          </Button>
        </>
      )}
    </>
  );
}
