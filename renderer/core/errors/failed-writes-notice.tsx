import { Button, Group, ScrollArea, Stack, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useEffect } from 'react';
import { useTranslation } from '../language/use-translation.ts';
import { dropFailedWrite, type FailedWrite, useFailedWrites } from './failed-writes.ts';

const id = 'failed-writes';

/** Tells what wasn't stored in one notice that stays and takes no focus. */
export function FailedWritesNotice() {
  const { t } = useTranslation();
  const hasFailed = useFailedWrites().length > 0;
  useEffect(() => {
    if (!hasFailed) return;
    const title = t('desktopWorkspace.notStored');
    notifications.show({
      id,
      title,
      message: <List />,
      color: 'red',
      autoClose: false,
      withCloseButton: false,
    });
    return () => void notifications.hide(id);
  }, [hasFailed, t]);
  return null;
}

function List() {
  const { t } = useTranslation();
  const writes = useFailedWrites();
  const repeatable = writes.filter(({ retry, theirs }) => retry && theirs === undefined);
  return (
    <Stack gap="sm">
      <ScrollArea.Autosize mah="40vh">
        <Stack gap="sm">
          {writes.map((write, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same text may have failed twice.
            <Entry key={index} write={write} />
          ))}
        </Stack>
      </ScrollArea.Autosize>
      {repeatable.length > 1 && (
        <Button size="xs" onClick={() => repeatable.forEach(tryAgain)}>
          {t('desktopWorkspace.retryAll')}
        </Button>
      )}
    </Stack>
  );
}

function Entry({ write }: { write: FailedWrite }) {
  const { t } = useTranslation();
  const { what, reason, retry, theirs } = write;
  const isConflict = theirs !== undefined;
  return (
    <div>
      <Text size="sm" fw={600} lineClamp={3} style={{ overflowWrap: 'anywhere' }}>
        {what}
      </Text>
      <Text size="sm" lineClamp={4} style={{ overflowWrap: 'anywhere' }}>
        {isConflict ? t('desktopWorkspace.notStoredChanged', { theirs }) : reason}
      </Text>
      <Group gap="xs" mt={4}>
        {retry && (
          <Button size="compact-xs" variant="light" onClick={() => tryAgain(write)}>
            {t(isConflict ? 'desktopWorkspace.keepMine' : 'common.retry')}
          </Button>
        )}
        <Button size="compact-xs" variant="subtle" color="gray" onClick={() => dropFailedWrite(write)}>
          {t(retry ? 'desktopWorkspace.giveUp' : 'common.close')}
        </Button>
      </Group>
    </div>
  );
}

function tryAgain(write: FailedWrite): void {
  dropFailedWrite(write);
  write.retry?.();
}
