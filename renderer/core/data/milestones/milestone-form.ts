import { z } from 'zod';
import { isValidMilestoneDate, shownMilestoneDate } from './milestone-dates.ts';
import type { Milestone, MilestoneContent } from './milestone-records.ts';

const milestoneFields = {
  title: z.string().trim().min(1, 'milestones.nameRequired').max(500),
  description: z.string().max(10_000),
  status: z.enum(['PENDING', 'TESTING', 'DONE', 'DROP']),
};

export const incompleteDate = 'milestones.dateIncomplete';

const dayOrEmpty = z
  .string()
  .refine((text) => text === '' || isValidMilestoneDate(text), { message: incompleteDate });

/** YYYY-MM-DD texts sort as their days do. */
const endsInOrder = ({ startDate, endDate }: { startDate: string; endDate: string }) =>
  !startDate || !endDate || startDate <= endDate;

export const milestoneFormSchema = z
  .object({ ...milestoneFields, startDate: dayOrEmpty, endDate: dayOrEmpty })
  .refine(endsInOrder, { path: ['endDate'] });
export type MilestoneFormValues = z.infer<typeof milestoneFormSchema>;

export const milestoneEditFormSchema = z
  .object({ ...milestoneFields, startDate: z.string(), endDate: z.string() })
  .refine(endsInOrder, { path: ['endDate'], message: 'dateRange' });

/** The form as the service stores it: a date that is left open as null. */
export const milestoneContentOf = (values: MilestoneFormValues): MilestoneContent => ({
  ...values,
  startDate: values.startDate || null,
  endDate: values.endDate || null,
});

/** The same for fields that have changed. */
export const milestoneChangeOf = (values: Partial<MilestoneFormValues>): Partial<MilestoneContent> => ({
  ...values,
  ...(values.startDate === '' && { startDate: null }),
  ...(values.endDate === '' && { endDate: null }),
});

/** A stored milestone as the form shows it. */
export const milestoneValuesOf = (milestone: Milestone): MilestoneFormValues => ({
  title: milestone.title,
  description: milestone.description ?? '',
  status: milestone.status,
  startDate: shownMilestoneDate(milestone.startDate) ?? '',
  endDate: shownMilestoneDate(milestone.endDate) ?? '',
});

/** Element classes of one field of the create form. */
export function milestoneCreateFieldClasses(field: string) {
  const root = `vostrel-milestone-create__${field}`;
  return {
    root,
    label: `${root}-label`,
    input: `${root}-input`,
    wrapper: `${root}-wrapper`,
    error: `${root}-error`,
  };
}
