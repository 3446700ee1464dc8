/*
 * Compares the given run ids with those already told of, kept in page storage as one string
 * separated by spaces, and shows only the difference as a count.
 */
import { Alert } from '@mantine/core';
import { useState } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { readStored, writeStored } from '../../../core/session/page-storage.ts';

const toldKey = 'vostrel:web-runs:told-lost';

/** Tells once, until it is closed, of runs whose remaining records can't be delivered any more. */
export function LostRecordsNotice({ runIds }: { runIds: readonly string[] }) {
  const { t } = useTranslation();
  const [told, setTold] = useState(() => readStored(toldKey)?.split(' ') ?? []);
  const news = runIds.filter((id) => !told.includes(id));
  if (news.length === 0) return null;
  const close = () => {
    // The present ids replace the earlier list: after r1 and r2, closing with r2 and r3 keeps only
    // those two.
    writeStored(toldKey, runIds.join(' '));
    // The state is set too, so that the notice goes away at once.
    setTold([...runIds]);
  };
  return (
    <Alert color="yellow" role="alert" withCloseButton closeButtonLabel={t('common.close')} onClose={close}>
      {t('webExecution.recovery.lost', { count: news.length })}
    </Alert>
  );
}
