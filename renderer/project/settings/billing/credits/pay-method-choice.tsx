/*
 * Lets the user choose between CARD and TOSSPAY in the purchase dialog. The control keeps its own
 * selection: initial only sets the first one, and the caller has to remember what onChange
 * reports.
 */
import { Input, SegmentedControl } from '@mantine/core';
import { useId } from 'react';
import type { BillingCopy } from '../copy/billing-copy.ts';
import type { PayMethod } from '../payment/request-payment.ts';

type Props = { copy: BillingCopy; initial: PayMethod; onChange: (method: PayMethod) => void };

export function PayMethodChoice({ copy, initial, onChange }: Props) {
  // The label is a div, so the control takes its accessible name from it through this id.
  const labelId = useId();
  return (
    <div className="vostrel-billing__pay-method">
      <Input.Label id={labelId} labelElement="div">
        {copy.payMethod}
      </Input.Label>
      <SegmentedControl<PayMethod>
        fullWidth
        aria-labelledby={labelId}
        defaultValue={initial}
        onChange={onChange}
        data={[
          { value: 'CARD', label: copy.payMethodCard },
          { value: 'TOSSPAY', label: copy.payMethodTossPay },
        ]}
      />
    </div>
  );
}
