/*
 * Puts names and readable values to the conflicts between a milestone's fields, which
 * `FieldConflicts` shows. A status is translated by its key; the other values are shown as plain
 * text.
 */
import type { ComponentProps } from 'react';
import type { MilestoneFormValues } from '../core/data/milestones/milestone-form.ts';
import type { MilestoneStatus } from '../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../core/data/milestones/milestones.ts';
import { FieldConflicts } from '../core/forms/field-conflicts.tsx';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = Pick<ComponentProps<typeof FieldConflicts<MilestoneFormValues>>, 'record'>;

/**
 * Looked up by field name, so a field added to the form needs its label here too.
 */
const labels = {
  title: 'milestones.name',
  description: 'common.description',
  status: 'common.status',
  startDate: 'milestones.startDate',
  endDate: 'milestones.endDate',
} as const;

export function MilestoneConflicts({ record }: Props) {
  const { t } = useTranslation();
  return (
    <FieldConflicts
      record={record}
      labelOf={(field) => t(labels[field])}
      textOf={(value, field) =>
        field === 'status' ? t(MILESTONE_STATUS_KEYS[value as MilestoneStatus]) : String(value)
      }
    />
  );
}
