import type { QueryClient } from '@tanstack/react-query';
import { announce } from '../../controls/news/announce.ts';
import { translate } from '../../errors/translate.ts';
import { fillPlaceholders } from '../../language/fill-placeholders.ts';
import { titleOf } from './test-case-views.ts';

const readOut = (key: 'common.news.added' | 'common.news.deleted', title: string) =>
  announce(fillPlaceholders(translate(key, ''), { title }));

export const readOutAddition = (title: string) => readOut('common.news.added', title);

/** To be called while the record is still there. */
export function readOutDeletion(client: QueryClient, projectId: string, id: string): void {
  const title = titleOf(client, projectId, id);
  if (title) readOut('common.news.deleted', title);
}
