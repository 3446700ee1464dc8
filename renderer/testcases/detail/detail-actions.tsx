/*
 * Draws the controls for running, editing and deleting a test case, and leaves out a group whose
 * callbacks are absent. The run button gets a refusal worked out from the runDisabled prop, while
 * edit and delete share a button that can look busy. The two busy states have different owners:
 * opening the editor is tracked here for as long as the callback's promise is pending, whereas a
 * running deletion is reported by the parent through isDeleting.
 */
import { Button, Group, Loader, Text } from '@mantine/core';
import { IconPencil, IconPlayerPlay, IconTrash } from '@tabler/icons-react';
import { type ReactNode, useState } from 'react';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { useReadOnlyReason } from '../../core/controls/use-read-only-reason.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

export type DetailActionsProps = {
  /**
   * Without it the device label is left out too, as both stand in the same block.
   */
  onRun?: () => void;
  runDisabled?: boolean;
  /** Names the device that a run would use. */
  runDeviceLabel?: string;
  /** The button looks busy while the promise is pending. */
  onEdit?: () => unknown;
  /**
   * If just one of onEdit and onDelete is given, both buttons are drawn and the one without a
   * handler is disabled.
   */
  onDelete?: () => void;
  /** The service has not confirmed the deletion yet. */
  isDeleting?: boolean;
};

export function DetailActions(props: DetailActionsProps) {
  const { onRun, runDisabled = false, runDeviceLabel, onEdit, onDelete, isDeleting = false } = props;
  const { t } = useTranslation();
  const refusal = useReadOnlyReason(runDisabled);
  const [isOpening, setIsOpening] = useState(false);

  // Awaiting also works for a callback that returns a plain value. A rejection isn't caught here
  // and goes on to whoever called this function.
  async function edit(): Promise<void> {
    // Set before the await: once it is drawn, the button has no click handler, so another click
    // can't start a second opening.
    setIsOpening(true);
    try {
      await onEdit?.();
    } finally {
      // Runs after a failure as well; otherwise a rejected onEdit would leave the button busy and
      // deaf to clicks.
      setIsOpening(false);
    }
  }
  return (
    <>
      {onRun && (
        <div className="vostrel-testcase-detail-view__run">
          {runDeviceLabel && (
            <Text size="xs" c="dimmed" lh="inherit">
              {runDeviceLabel}
            </Text>
          )}
          <RefusableButton
            size="xs"
            leftSection={<IconPlayerPlay size={15} aria-hidden />}
            refusal={refusal}
            onClick={onRun}
          >
            {t('testcases.detail.run')}
          </RefusableButton>
        </div>
      )}
      {(onEdit || onDelete) && (
        <Group gap="xs" wrap="nowrap">
          <BusyButton icon={<IconPencil size={15} aria-hidden />} isBusy={isOpening} onClick={onEdit && edit}>
            {t('common.edit')}
          </BusyButton>
          <BusyButton icon={<IconTrash size={15} aria-hidden />} isBusy={isDeleting} onClick={onDelete}>
            {t('common.delete')}
          </BusyButton>
        </Group>
      )}
    </>
  );
}

type BusyButtonProps = { icon: ReactNode; isBusy: boolean; onClick?: () => unknown; children: ReactNode };

/** Stays enabled while it is busy, as a disabled button would lose the focus. */
function BusyButton({ icon, isBusy, onClick, children }: BusyButtonProps) {
  return (
    <Button
      size="xs"
      variant="default"
      leftSection={isBusy ? <Loader size={15} /> : icon}
      aria-busy={isBusy}
      disabled={!onClick}
      onClick={isBusy ? undefined : onClick}
    >
      {children}
    </Button>
  );
}
