import { Button, Text } from '@mantine/core';
import { useId } from 'react';
import type { FailedWrite } from '../../errors/failed-writes.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { useCopy } from '../use-copy.ts';

type Props = { write: FailedWrite; onRetry: () => void; onDrop: () => void };

/** What wasn't stored and why. What can't be sent again can still be copied. */
export function FailedWriteEntry({
  write: { what, reason, retry, theirs, conflict },
  onRetry,
  onDrop,
}: Props) {
  const { t } = useTranslation();
  const textId = useId();
  const { copy, isCopied } = useCopy(2000);
  const isConflict = theirs !== undefined;
  const stored = theirs || t('desktopWorkspace.conflictEmpty');
  const button = { size: 'compact-xs', 'aria-describedby': textId } as const;
  return (
    <li className="vostrel-failed-writes__entry">
      <div id={textId} role="alert" className="vostrel-failed-writes__text">
        <Text size="sm" fw={600} c="bright" lineClamp={2}>
          {what}
        </Text>
        <Text size="xs" c="dimmed" lineClamp={3}>
          {isConflict ? (conflict ?? t('desktopWorkspace.notStoredChanged', { theirs: stored })) : reason}
        </Text>
      </div>
      <div className="vostrel-failed-writes__actions">
        {retry ? (
          <Button {...button} variant="light" onClick={onRetry}>
            {t(isConflict ? 'desktopWorkspace.keepMine' : 'common.retry')}
          </Button>
        ) : (
          <Button {...button} variant="light" onClick={() => void copy(what)}>
            {t(isCopied ? 'appDiscovery.trace.copied' : 'appDiscovery.trace.copy')}
          </Button>
        )}
        <Button {...button} variant="subtle" color="gray" onClick={onDrop}>
          {t(retry ? 'desktopWorkspace.giveUp' : 'common.close')}
        </Button>
      </div>
    </li>
  );
}
