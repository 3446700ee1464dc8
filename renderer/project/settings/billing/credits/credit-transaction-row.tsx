/*
 * Renders one entry of the credit ledger as a table row. The unit of the entry decides how its
 * quantities read, and the same function formats the change and the balance afterwards, so the two
 * cells agree. CONSUME entries take their own path in the change cell and show the consumed amount
 * without a sign.
 */
import { Table, Text } from '@mantine/core';
import type { CreditTransaction } from '../../../../core/data/billing/billing-records.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import { type BillingCopy, labelOf } from '../copy/billing-copy.ts';
import type { BillingFormatters } from '../copy/billing-formatters.ts';

type Props = { transaction: CreditTransaction; copy: BillingCopy; format: BillingFormatters };

export function CreditTransactionRow({ transaction, copy, format }: Props) {
  const { type, source, unit, balanceAfter, feature, usageStatus } = transaction;
  // Trial tickets are filled into a text of their own; quantities in another unit stay bare
  // numbers.
  const quantityOf = (amount: number) =>
    unit === 'TRIAL_TICKET' ? fillPlaceholders(copy.ticketAmount, { amount }) : String(amount);
  // A grant is named after its source if it has one; other entries are named after their type.
  return (
    <Table.Tr>
      <Table.Td className="vostrel-billing__moment">{format.dateTime(transaction.createdAt)}</Table.Td>
      <Table.Td>
        {type === 'GRANT' && source
          ? labelOf(copy.grantSourceLabels, source)
          : labelOf(copy.ledgerLabels, type)}
      </Table.Td>
      <Table.Td>
        <Change transaction={transaction} copy={copy} quantityOf={quantityOf} />
      </Table.Td>
      <Table.Td c="dimmed">{quantityOf(balanceAfter)}</Table.Td>
      <Table.Td>{feature ? labelOf(copy.featureLabels, feature) : '-'}</Table.Td>
      <Table.Td c="dimmed">{usageStatus ? labelOf(copy.usageStatusLabels, usageStatus) : '-'}</Table.Td>
    </Table.Tr>
  );
}

type ChangeProps = {
  transaction: CreditTransaction;
  copy: BillingCopy;
  quantityOf: (amount: number) => string;
};

/** Credits leave the balance when they are reserved, so their use is shown as no change. */
function Change({ transaction: { type, amount, consumedAmount }, copy, quantityOf }: ChangeProps) {
  if (type === 'CONSUME') {
    const settled = fillPlaceholders(copy.consumedAmount, { amount: quantityOf(consumedAmount ?? 0) });
    return (
      <Text size="sm" c="dimmed">
        {settled}
      </Text>
    );
  }
  // The sign is put before the finished quantity, so that it also precedes a ticket text: -3 is
  // formatted as 3 and then gets its minus. An amount of 0 shows as +0. Undefined leaves the data
  // attribute out, whereas React would write false as a value.
  return (
    <Text size="sm" className="vostrel-billing__change" data-negative={amount < 0 || undefined}>
      {amount < 0 ? `-${quantityOf(-amount)}` : `+${quantityOf(amount)}`}
    </Text>
  );
}
