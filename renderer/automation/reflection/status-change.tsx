import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { STATUS_MESSAGE_KEYS } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const keys: Partial<Record<string, MessageKey>> = STATUS_MESSAGE_KEYS;

/** Names the result of a record or step; one that this application doesn't know shows as it came. */
export function useStatusLabel() {
  const { t } = useTranslation();
  return (status: string) => {
    const key = keys[status];
    return key ? t(key) : status;
  };
}

export function StatusChange({ previousStatus, newStatus }: { previousStatus: string; newStatus: string }) {
  const labelOf = useStatusLabel();
  return `${labelOf(previousStatus)} → ${labelOf(newStatus)}`;
}
