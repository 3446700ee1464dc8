/*
 * Lists the status changes of a milestone, one page at a time. The page number is local state and
 * part of the query, so turning the page reads other entries. Loading or failure, an empty list
 * and the table are drawn by separate conditions, with the page control below them.
 */
import { Stack, Table, Title } from '@mantine/core';
import { useState } from 'react';
import { PageControl } from '../../core/controls/page-control.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import {
  MILESTONE_STATUS_KEYS,
  type MilestoneHistoryEntry,
  useMilestoneHistory,
} from '../../core/data/milestones/milestones.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import './milestone-detail.css';

type Props = { projectId: string; milestoneId: string };

/**
 * The class names made here must match the selectors in the imported stylesheet.
 */
const part = (name: string) => `vostrel-milestone-history-table__${name}`;
/**
 * Each name is both the React key and the end of a translation key. The order has to match the
 * cells in HistoryRow, which are written out by hand; moving a name here alone would put a heading
 * over the wrong cell.
 */
const columns = ['date', 'actor', 'from', 'to', 'reason'] as const;

/** Who changed a milestone's status, when and why. */
export function MilestoneHistoryTable({ projectId, milestoneId }: Props) {
  const { t } = useTranslation();
  const [page, setPage] = useState(1);
  const query = useMilestoneHistory(milestoneId, projectId, page);
  // Undefined until a page has been read, which is why neither the empty state nor the table shows
  // while the first one loads.
  const entries = query.data?.data;
  return (
    <Stack component="section" gap="sm" className="vostrel-milestone-history-table">
      <Title order={3} size="h4">
        {t('milestones.history.title')}
      </Title>
      <QueryStateView
        query={query}
        message={query.failureReason ? 'milestones.history.loadError' : undefined}
        centered={false}
      />
      {entries?.length === 0 && <EmptyState title={t('milestones.history.empty')} />}
      {entries && entries.length > 0 && (
        <Table.ScrollContainer type="native" minWidth={640}>
          <Table striped verticalSpacing="sm">
            <Table.Thead>
              <Table.Tr>
                {columns.map((column) => (
                  <Table.Th key={column}>{t(`milestones.history.${column}`)}</Table.Th>
                ))}
              </Table.Tr>
            </Table.Thead>
            <Table.Tbody>
              {entries.map((entry) => (
                <HistoryRow key={entry.id} entry={entry} />
              ))}
            </Table.Tbody>
          </Table>
        </Table.ScrollContainer>
      )}
      <PageControl totalPages={query.data?.pagination.totalPages} page={page} onChange={setPage} />
    </Stack>
  );
}

/**
 * Draws one change. A missing or empty actor name becomes the text for an unknown user, and a
 * missing or empty reason becomes a dash, so no cell is left blank.
 */
function HistoryRow({ entry }: { entry: MilestoneHistoryEntry }) {
  const { t, language } = useTranslation();
  const { createdAt, actor, fromStatus, toStatus, reason } = entry;
  return (
    <Table.Tr>
      <Table.Td className={part('date')}>{formatMoment(language, createdAt)}</Table.Td>
      <Table.Td>{actor?.name || t('common.unknownUser')}</Table.Td>
      <Table.Td>{t(MILESTONE_STATUS_KEYS[fromStatus])}</Table.Td>
      <Table.Td>{t(MILESTONE_STATUS_KEYS[toStatus])}</Table.Td>
      <Table.Td>
        <div className={part('reason')} lang={writtenLanguage(reason ?? '')}>
          {reason || '—'}
        </div>
      </Table.Td>
    </Table.Tr>
  );
}
