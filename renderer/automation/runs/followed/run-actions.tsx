/*
 * Offers the buttons for one run, chosen by its status and by whether the computer is online. The
 * orders come from the parent, which carries them out and reports the current one back as
 * submitted; only the copied mark is kept here. Starting the worker is offered for a queued run,
 * and a retry for one that has ended, so the two don't appear together.
 */
import { Button } from '@mantine/core';
import { useState } from 'react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { RefusableButton } from '../../../core/controls/refusable-button.tsx';
import { type MobileRun, TERMINAL_RUN_STATUSES } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import type { Order } from '../use-tracked-actions.ts';

export type RunOrders = {
  /** The order that is being carried out; no other one can be given meanwhile. */
  submitted: Order | undefined;
  /** Why the run can't be repeated now. */
  retryRefusal: MessageKey | undefined;
  onRetry: () => void;
  /**
   * Matters only while the run is queued, as the button isn't rendered otherwise.
   */
  canStartWorker: boolean;
  onStartWorker: () => void;
  onCancel: () => void;
  onRefresh: () => void;
  /** Resolves to whether the link was copied. */
  onShare: () => Promise<boolean>;
};

/** What can be done with a run. */
export function RunActions({ run, ...orders }: RunOrders & { run: MobileRun }) {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  // Set from the result of each share, so a later copy that fails turns the label back. Nothing
  // resets it after a time.
  const [isCopied, setIsCopied] = useState(false);
  // Decides two things at once: the retry appears, and cancelling is disabled. Cancelling is also
  // disabled once it has been requested, though the run hasn't ended by then.
  const hasEnded = TERMINAL_RUN_STATUSES.includes(run.status);
  const small = { size: 'xs', variant: 'default' } as const;
  // Any submitted order disables the worker's button, but only 'worker' makes it spin. Sharing
  // stays possible offline, while cancelling and refreshing don't.
  return (
    <div className="vostrel-desktop-exec__actions">
      {run.status === 'QUEUED' && (
        <Button
          size="xs"
          disabled={!orders.canStartWorker || orders.submitted !== undefined}
          loading={orders.submitted === 'worker'}
          onClick={orders.onStartWorker}
        >
          {t('desktopRun.startWorker')}
        </Button>
      )}
      {hasEnded && (
        <RefusableButton
          {...small}
          refusal={orders.retryRefusal && t(orders.retryRefusal)}
          loading={orders.submitted === 'retry'}
          onClick={orders.onRetry}
        >
          {t('desktopRun.retry')}
        </RefusableButton>
      )}
      <Button
        {...small}
        disabled={!isOnline || hasEnded || run.status === 'CANCEL_REQUESTED'}
        onClick={orders.onCancel}
      >
        {t('desktopRun.cancel')}
      </Button>
      <Button {...small} disabled={!isOnline} onClick={orders.onRefresh}>
        {t('desktopRun.refresh')}
      </Button>
      <Button {...small} onClick={async () => setIsCopied(await orders.onShare())}>
        {t(isCopied ? 'desktopRun.copied' : 'desktopRun.share')}
      </Button>
    </div>
  );
}
