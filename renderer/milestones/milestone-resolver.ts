/*
 * Adds the browser's own verdict on the two date inputs to the check by a schema. It needs the
 * inputs themselves, as their values alone can't tell a half typed date from none.
 */
import type { Resolver } from 'react-hook-form';
import type { z } from 'zod';
import { incompleteDate, type MilestoneFormValues } from '../core/data/milestones/milestone-form.ts';
import { schemaResolver } from '../core/forms/schema-resolver.ts';

type MilestoneResolver = Resolver<MilestoneFormValues, unknown, MilestoneFormValues>;

/** Also finds dates that are half typed or impossible, which the browser gives out as empty. */
export function milestoneResolver(
  schema: z.ZodType<MilestoneFormValues, MilestoneFormValues>,
): MilestoneResolver {
  const check = schemaResolver(schema);
  return async (values, context, options) => {
    const { startDate, endDate } = options.fields;
    const incomplete = [startDate, endDate].filter((field) => {
      const input = field?.ref;
      return input instanceof HTMLInputElement && input.validity.badInput;
    });
    // Runs even when a date is incomplete, so the errors of the other fields show at the same
    // time.
    const checked = await check(values, context, options);
    if (incomplete.length === 0) return checked;
    const error = { type: 'badInput', message: incompleteDate };
    const errors = Object.fromEntries(incomplete.map((field) => [field?.name, error]));
    // The later spread wins, so an incomplete date replaces what the schema said about that field.
    return { values: {}, errors: { ...checked.errors, ...errors } };
  };
}
