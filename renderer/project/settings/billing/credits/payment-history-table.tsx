/*
 * Lists the payment orders of a project and lets its owner refund those marked as refundable. The
 * button opens a confirmation, confirming starts the mutation for that order, and a notice follows
 * on success. The orders come in as a prop and aren't changed here, so a row shows its new status
 * only once the caller passes new orders.
 */
import { Badge, Button, Table, Text } from '@mantine/core';
import { useConfirm } from '../../../../core/controls/dialogs/confirm.tsx';
import { useRefundCreditOrder } from '../../../../core/data/billing/billing-mutations.ts';
import type { PaymentOrder } from '../../../../core/data/billing/billing-records.ts';
import { awaitSuccess } from '../../../../core/forms/await-success.ts';
import { SettingsSection } from '../../../../core/forms/settings/settings-section.tsx';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import { type BillingCopy, labelOf } from '../copy/billing-copy.ts';
import type { BillingFormatters } from '../copy/billing-formatters.ts';
import { notifyBillingDone } from '../payment/payment-notices.ts';

type Props = {
  orders: PaymentOrder[];
  copy: BillingCopy;
  format: BillingFormatters;
  projectId: string;
  isProjectOwner: boolean;
  paymentsEnabled: boolean;
};

/**
 * A status without an entry gets a gray badge. The keys are plain strings, so the type check
 * doesn't point out a status that is missing here.
 */
const statusColors: Record<string, string> = { PAID: 'green', FAILED: 'orange', REVIEW: 'orange' };

/** The project's payments. The owner can have unused credits refunded, also where nothing can be bought. */
export function PaymentHistoryTable(props: Props) {
  // A refund depends on paymentsEnabled and ownership, not on canCheckout, so an owner who is sent
  // to the web for payments can still ask for one here. With payments disabled the button stays
  // visible but can't be pressed.
  const { orders, copy, format, projectId, isProjectOwner, paymentsEnabled } = props;
  const confirm = useConfirm();
  // One mutation serves all rows. Each row therefore compares refund.variables with its own order
  // id; without that, the buttons of all refundable rows would show as loading during a single
  // refund.
  const refund = useRefundCreditOrder(projectId);

  // The notice hangs on the result of awaitSuccess, so a failed refund isn't announced as done.
  const giveBack = async (order: PaymentOrder) => {
    if (await awaitSuccess(refund.mutateAsync(order.id))) notifyBillingDone(copy.refundDone);
  };
  // The dialog names the amount and the credits of the order; an order without a credit amount
  // counts as 0 credits.
  const askToRefund = (order: PaymentOrder) =>
    confirm({
      title: copy.refundTitle,
      message: fillPlaceholders(copy.refundMessage, {
        amount: format.money(order.amountTotal),
        credits: order.creditAmount ?? 0,
      }),
      action: copy.refund,
      onConfirm: () => void giveBack(order),
    });

  // The hooks have to stay above this return, because React needs them in the same order on each
  // render, with or without orders.
  if (orders.length === 0) {
    return (
      <SettingsSection title={copy.ordersTitle}>
        <Text size="sm" c="dimmed">
          {copy.ordersEmpty}
        </Text>
      </SettingsSection>
    );
  }
  // A row is dated by its payment, or by the creation of the order when there is no paidAt.
  return (
    <SettingsSection title={copy.ordersTitle}>
      <Table.ScrollContainer minWidth={560}>
        <Table striped>
          <Table.Thead>
            <Table.Tr>
              <Table.Th>{copy.orderDate}</Table.Th>
              <Table.Th>{copy.orderName}</Table.Th>
              <Table.Th>{copy.orderAmount}</Table.Th>
              <Table.Th>{copy.orderStatus}</Table.Th>
              <Table.Th>{copy.orderActions}</Table.Th>
            </Table.Tr>
          </Table.Thead>
          <Table.Tbody>
            {orders.map((order) => (
              <Table.Tr key={order.id}>
                <Table.Td className="vostrel-billing__moment">
                  {format.dateTime(order.paidAt ?? order.createdAt)}
                </Table.Td>
                <Table.Td>
                  <Text size="xs" c="dimmed">
                    {labelOf(copy.purposeLabels, order.purpose)}
                  </Text>
                  {order.orderName}
                </Table.Td>
                <Table.Td>{format.money(order.amountTotal)}</Table.Td>
                <Table.Td>
                  <Badge variant="light" color={statusColors[order.status] ?? 'gray'}>
                    {labelOf(copy.orderStatusLabels, order.status)}
                  </Badge>
                </Table.Td>
                <Table.Td>
                  {order.refundable && isProjectOwner && (
                    <Button
                      size="compact-xs"
                      variant="outline"
                      color="red"
                      loading={refund.isPending && refund.variables === order.id}
                      disabled={!paymentsEnabled}
                      onClick={() => askToRefund(order)}
                    >
                      {copy.refund}
                    </Button>
                  )}
                </Table.Td>
              </Table.Tr>
            ))}
          </Table.Tbody>
        </Table>
      </Table.ScrollContainer>
    </SettingsSection>
  );
}
