/*
 * Offers a recovery when the local state calls for one, and reports how it went. The state from
 * the caller and the outcome of the mutation are merged into one reading, from which both the
 * message and the success are derived. Nothing is cleaned up here: the button only starts the
 * mutation, whose answer comes back through the cached state.
 */
import { Alert, Button, Text } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import type { WebRunState } from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { isFocusLost } from '../../../core/controls/focus/is-focus-lost.ts';
import { onThisComputer } from '../../../core/data/web-runs/web-start-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { isExecuting, isRecovered, needsRecovery, recoveryMessageKey } from './recovery-state.ts';
import { useWebRunRecovery } from './use-web-run-recovery.ts';

type Props = {
  projectId: string;
  state: WebRunState | undefined;
  /** The state could not be read. */
  stateError?: boolean;
  enabled: boolean;
};

/** Cleans up what an earlier run left on this computer. */
export function WebRunRecoveryNotice({ projectId, state, stateError = false, enabled }: Props) {
  const { t } = useTranslation();
  const [isAttempted, setIsAttempted] = useState(false);
  const recovery = useWebRunRecovery(projectId, enabled);
  // A failed read and a failed recovery count alike, and either one rules out success.
  const reading = { state, isFailed: recovery.isError || stateError };
  const isDone = isRecovered(reading);
  const notice = useRef<HTMLDivElement>(null);
  // Runs when isDone changes. If no notice is rendered the ref is null, so an idle computer
  // doesn't draw the focus on mounting.
  useEffect(() => {
    // After a success the focused button disappears.
    if (isDone && isFocusLost()) notice.current?.focus({ preventScroll: true });
  }, [isDone]);

  // After a success the state no longer needs recovery; isAttempted alone keeps the notice up so
  // that the result can be read.
  const isNeeded = stateError || isAttempted || (state !== undefined && needsRecovery(state));
  // Has to follow the hooks above, as React needs the same hooks on each render.
  if (isExecuting(state) || !isNeeded) return null;

  const recover = () => {
    setIsAttempted(true);
    recovery.mutate();
  };
  // A pending recovery outranks the reading, which still describes the time before it.
  const messageKey = recovery.isPending ? 'webExecution.recovery.checking' : recoveryMessageKey(reading);
  return (
    <Alert
      ref={notice}
      tabIndex={-1}
      role="status"
      color={isDone && !recovery.isPending ? 'green' : 'yellow'}
      className="vostrel-web-run-recovery"
    >
      <Text size="sm" fw={600} className="vostrel-web-run-recovery__message">
        {t(onThisComputer(messageKey))}
      </Text>
      {messageKey !== 'webExecution.recoveryNotice' && (
        <Text size="sm" className="vostrel-web-run-recovery__notice">
          {t('webExecution.recoveryNotice')}
        </Text>
      )}
      {(!isDone || recovery.isPending) && (
        <Button
          variant="default"
          size="xs"
          mt="sm"
          className="vostrel-web-run-recovery__recover"
          loading={recovery.isPending}
          disabled={!enabled}
          onClick={recover}
        >
          {t('webExecution.recover')}
        </Button>
      )}
    </Alert>
  );
}
