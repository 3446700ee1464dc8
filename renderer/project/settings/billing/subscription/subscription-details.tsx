/*
 * Lists the facts of a card-paid subscription as short lines, followed by notices for a planned
 * end and for a late payment. Unlike the status badge, both notices can show together.
 */
import { Alert, Stack, Text } from '@mantine/core';
import type { Subscription } from '../../../../core/data/billing/billing-records.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCopy } from '../copy/billing-copy.ts';
import type { BillingFormatters } from '../copy/billing-formatters.ts';

type Props = { subscription: Subscription; copy: BillingCopy; format: BillingFormatters };

/** The seats, the period and the next charge of a subscription that is paid by card. */
export function SubscriptionDetails({ subscription, copy, format }: Props) {
  const { seats, editingSeats, nextSeats, currentPeriodEnd, nextRenewal, cancelAtPeriodEnd } = subscription;
  const date = format.date(currentPeriodEnd);
  // Lines that do not apply become null, 0 or false here and are filtered out below. A cancelled
  // subscription without planned seats keeps two of the four: seat usage and period end. The
  // renewal is left out on cancellation, as no further charge is to be announced.
  const lines = [
    fillPlaceholders(copy.seatsUsage, { used: editingSeats, seats }),
    nextSeats && fillPlaceholders(copy.nextSeats, { seats: nextSeats }),
    fillPlaceholders(copy.periodEnd, { date }),
    nextRenewal &&
      !cancelAtPeriodEnd &&
      fillPlaceholders(copy.nextRenewal, {
        date: format.date(nextRenewal.scheduledAt),
        amount: format.money(nextRenewal.amountTotal),
      }),
  ];
  // The text of a line is its key, so no two lines may read the same.
  return (
    <>
      <Stack gap={4}>
        {lines.filter(Boolean).map((line) => (
          <Text key={String(line)} size="sm">
            {line}
          </Text>
        ))}
      </Stack>
      {cancelAtPeriodEnd && <Alert color="orange">{fillPlaceholders(copy.cancelNotice, { date })}</Alert>}
      {subscription.status === 'PAST_DUE' && <Alert color="red">{copy.pastDueNotice}</Alert>}
    </>
  );
}
