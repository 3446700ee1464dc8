/*
 * Offers the step statuses in a select, each with its icon and translated label. The chosen value
 * stays with the parent, and the callback hears only of real statuses.
 */
import { Group, Select, type SelectProps, Text } from '@mantine/core';
import type { StepResultStatus } from '../../core/data/milestones/milestone-records.ts';
import { STATUS_MESSAGE_KEYS } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { STEP_STATUSES, stepStatusMeta } from '../../testcases/metadata/step-statuses.ts';

type Props = Omit<SelectProps<StepResultStatus>, 'data' | 'value' | 'onChange'> & {
  /** None before the first choice. */
  value: StepResultStatus | undefined;
  onChange: (status: StepResultStatus) => void;
};

export function StepStatusSelect({ value, onChange, ...select }: Props) {
  const { t } = useTranslation();
  // The caller's props come first, so those set here win. Null instead of undefined keeps the
  // select controlled while nothing is chosen, and a null from the select is dropped before
  // onChange.
  return (
    <Select<StepResultStatus>
      {...select}
      data={STEP_STATUSES.map((status) => ({ value: status, label: t(STATUS_MESSAGE_KEYS[status]) }))}
      value={value ?? null}
      onChange={(status) => status && onChange(status)}
      allowDeselect={false}
      withCheckIcon={false}
      leftSection={value && <StepStatusIcon status={value} />}
      styles={{ input: { fontWeight: 600 } }}
      renderOption={({ option, checked }) => (
        <Group gap="xs" wrap="nowrap">
          <StepStatusIcon status={option.value} />
          <Text size="sm" fw={checked ? 700 : undefined}>
            {option.label}
          </Text>
        </Group>
      )}
    />
  );
}

function StepStatusIcon({ status }: { status: StepResultStatus }) {
  // The color is a name within the theme: 'green' would become var(--mantine-color-green-text).
  const { icon: Icon, color } = stepStatusMeta(status);
  return <Icon size={16} color={`var(--mantine-color-${color}-text)`} aria-hidden />;
}
