import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { shownMilestoneDate } from '../../core/data/milestones/milestone-dates.ts';
import {
  type MilestoneFormValues,
  milestoneContentOf,
  milestoneEditFormSchema,
} from '../../core/data/milestones/milestone-form.ts';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import type { MilestoneUpdatePayload } from '../../core/data/milestones/milestones.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';

export type MilestoneEdit = ReturnType<typeof useMilestoneEdit>;

/** Changes a milestone by its form; a new status waits until the user had the chance to say why. */
export function useMilestoneEdit(
  milestone: Milestone,
  save: (payload: MilestoneUpdatePayload) => Promise<unknown>,
) {
  const [isOpen, setIsOpen] = useState(false);
  const [chosen, setChosen] = useState<MilestoneFormValues>();
  // What is changed elsewhere meanwhile shows in the fields that the user hasn't touched.
  const form = useForm<MilestoneFormValues, unknown, MilestoneFormValues>({
    values: valuesOf(milestone),
    resetOptions: { keepDirtyValues: true },
    resolver: schemaResolver(milestoneEditFormSchema),
  });
  useKeptForm(`milestone details ${milestone.id}`, form);

  const close = () => {
    setIsOpen(false);
    form.reset();
  };
  const store = async (values: MilestoneFormValues, statusReason?: string) => {
    const payload = {
      ...milestoneContentOf(values),
      expectedStatus: milestone.status,
      ...(statusReason !== undefined && { statusReason }),
    };
    if (await awaitSuccess(save(payload))) close();
  };

  return {
    form,
    isOpen,
    /** The status that waits. It stays while the dialog closes. */
    nextStatus: chosen?.status,
    open: () => {
      setChosen(undefined);
      setIsOpen(true);
    },
    close,
    submit: async (values: MilestoneFormValues) => {
      if (values.status === milestone.status) await store(values);
      else setChosen(values);
    },
    confirm: async (reason: string) => chosen && store(chosen, reason),
    /** Back to the form, which still holds what was entered. */
    reconsider: () => setChosen(undefined),
  };
}

const valuesOf = ({ title, description, status, startDate, endDate }: Milestone): MilestoneFormValues => ({
  title,
  description: description ?? '',
  status,
  startDate: shownMilestoneDate(startDate) ?? '',
  endDate: shownMilestoneDate(endDate) ?? '',
});
