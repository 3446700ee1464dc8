import { Badge } from '@mantine/core';
import { useTranslation } from '../core/language/use-translation.ts';
import { findOption, TEST_CASE_STATUS_OPTIONS } from '../testcases/metadata/test-case-options.ts';

/** A status that this version doesn't know is shown as it was saved. */
export function SnapshotStatusBadge({ status }: { status: string | undefined }) {
  const { t } = useTranslation();
  if (!status) return null;
  const option = findOption(TEST_CASE_STATUS_OPTIONS, status);
  return (
    <Badge variant="light" color={status === 'DRAFT' ? 'blue' : 'gray'} flex="none">
      {option ? t(option.labelKey) : status}
    </Badge>
  );
}
