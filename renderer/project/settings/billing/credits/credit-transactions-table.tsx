/*
 * Shows the credit ledger of a project one page at a time. The page number is local state and an
 * argument of the query, so choosing a page in the control asks for that page's entries. The first
 * load shows a skeleton, other query states go to the shared view, and the table or the empty text
 * depends only on whether there is data.
 */
import { Skeleton, Table, Text } from '@mantine/core';
import { useState } from 'react';
import { PageControl } from '../../../../core/controls/page-control.tsx';
import { QueryStateView } from '../../../../core/controls/states/query-state-view.tsx';
import { useCreditTransactions } from '../../../../core/data/billing/billing-queries.ts';
import { SettingsSection } from '../../../../core/forms/settings/settings-section.tsx';
import type { BillingCopy } from '../copy/billing-copy.ts';
import type { BillingFormatters } from '../copy/billing-formatters.ts';
import { CreditTransactionRow } from './credit-transaction-row.tsx';

type Props = { projectId: string; copy: BillingCopy; format: BillingFormatters };

/**
 * Keys of the column titles, in the order in which CreditTransactionRow writes its cells; a change
 * to either order has to be made in both.
 */
const columns = ['date', 'type', 'amount', 'balance', 'feature', 'status'] as const;

/** Every change of the project's credits, page by page. */
export function CreditTransactionsTable({ projectId, copy, format }: Props) {
  const [page, setPage] = useState(1);
  const query = useCreditTransactions(projectId, page);
  // Undefined as long as there is no data, so neither the table nor the empty text shows and the
  // page control gets no total. With 45 entries and 20 per page, Math.ceil(45 / 20) gives it 3
  // pages.
  const ledger = query.data;
  return (
    <SettingsSection title={copy.transactionsTitle}>
      {query.isLoading ? (
        <Skeleton height={160} radius="md" />
      ) : (
        <QueryStateView query={query} centered={false} />
      )}
      {ledger?.items.length === 0 && (
        <Text size="sm" c="dimmed">
          {copy.transactionsEmpty}
        </Text>
      )}
      {ledger && ledger.items.length > 0 && (
        <Table.ScrollContainer minWidth={640}>
          <Table>
            <Table.Thead>
              <Table.Tr>
                {columns.map((column) => (
                  <Table.Th key={column}>{copy.transactionColumns[column]}</Table.Th>
                ))}
              </Table.Tr>
            </Table.Thead>
            <Table.Tbody>
              {ledger.items.map((transaction) => (
                <CreditTransactionRow
                  key={transaction.id}
                  transaction={transaction}
                  copy={copy}
                  format={format}
                />
              ))}
            </Table.Tbody>
          </Table>
        </Table.ScrollContainer>
      )}
      <PageControl
        totalPages={ledger && Math.ceil(ledger.total / ledger.pageSize)}
        page={page}
        onChange={setPage}
      />
    </SettingsSection>
  );
}
