import { Button, Text, Tooltip } from '@mantine/core';
import { IconPencil, IconPlayerPlay, IconTrash } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';

export type DetailActionsProps = {
  onRun?: () => void;
  runDisabled?: boolean;
  /** Names the device that a run would use. */
  runDeviceLabel?: string;
  onEdit?: () => void;
  onDelete?: () => void;
};

export function DetailActions(props: DetailActionsProps) {
  const { onRun, runDisabled = false, runDeviceLabel, onEdit, onDelete } = props;
  const { t } = useTranslation();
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
            leftSection={<IconPencil size={15} aria-hidden />}
            disabled={!onEdit}
            onClick={onEdit}
          >
            {t('common.edit')}
          </Button>
          <Button
            size="xs"
            variant="default"
            leftSection={<IconTrash size={15} aria-hidden />}
            disabled={!onDelete}
            onClick={onDelete}
          >
            {t('common.delete')}
          </Button>
        </>
      )}
    </>
  );
}
