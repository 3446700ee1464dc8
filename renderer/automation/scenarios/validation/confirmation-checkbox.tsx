import { Checkbox } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { Confirmation } from './use-confirmation.ts';

type Props = {
  confirmation: Confirmation;
  label: MessageKey;
  /** Says that it has to be ticked. */
  demand: MessageKey;
  disabled: boolean;
};

export function ConfirmationCheckbox({ confirmation, label, demand, disabled }: Props) {
  const { t } = useTranslation();
  return (
    <Checkbox
      label={t(label)}
      checked={confirmation.isGiven}
      onChange={({ currentTarget }) => confirmation.give(currentTarget.checked)}
      disabled={disabled}
      error={confirmation.isMissing && t(demand)}
    />
  );
}
