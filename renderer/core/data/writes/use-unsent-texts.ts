import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { type FailedWrite, failedWrites, keepFailedWrite } from '../../errors/failed-writes.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { useKeptWork } from '../../session/kept-work.ts';
import { useAddMemo } from '../test-records/add-memo.ts';
import { findReturningMemo } from '../test-records/memo-fields.ts';
import { isMemo } from '../test-records/sent-memo.ts';

type UnsentText = Pick<FailedWrite, 'what' | 'sent'>;

/**
 * Shows a user who signs in again which texts were on their way, or refused, when the session ended. They can be copied
 * from there; where they belonged may have changed. Memos are only ever added, and hold pictures: they can be sent again.
 */
export function useUnsentTexts(): void {
  const { t } = useTranslation();
  const client = useQueryClient();
  const { mutate: addMemo } = useAddMemo();
  const texts: UnsentText[] | undefined = useKeptWork('unsent texts', (): UnsentText[] | undefined => {
    const pending = client.getMutationCache().findAll({ status: 'pending' });
    const onTheirWay = pending.flatMap(({ meta, state: { variables: sent } }) => {
      const what = meta?.textOf?.(sent);
      const isReturning = isMemo(sent) && findReturningMemo(client, sent.place) === sent;
      return what === undefined || isReturning ? [] : { what, sent };
    });
    const unsent = [...failedWrites().map(({ what, sent }) => ({ what, sent })), ...onTheirWay];
    return unsent.length > 0 ? unsent : undefined;
  });
  // Once: another language must not bring back what the user has settled.
  const show = useEffectEvent(({ what, sent }: UnsentText) =>
    keepFailedWrite({
      ...{ what, sent, reason: t('desktopWorkspace.notStoredSignedOut') },
      ...(isMemo(sent) && { retry: () => addMemo(sent) }),
    }),
  );
  useEffect(() => {
    for (const text of texts ?? []) show(text);
  }, [texts]);
}
