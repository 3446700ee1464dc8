/*
 * Connects the zod schema of the test case form to react-hook-form: a resolver turns zod's issues
 * into nested field errors, and `messageOf` gets a text to show out of such an error.
 */
import { useCallback } from 'react';
import { type FieldErrors, type Resolver, set } from 'react-hook-form';
import type { core } from 'zod';
import { type TestCaseFormValues, testCaseFormSchema } from '../../core/data/test-cases/test-case-form.ts';
import { type Translate, useTranslation } from '../../core/language/use-translation.ts';

/** Checks the form; each field gets what is wrong with it, in the user's language. */
export function useFormCheck(): Resolver<TestCaseFormValues> {
  const { t } = useTranslation();
  return useCallback(
    (values) => {
      const schema = testCaseFormSchema(t('validation.titleRequired'));
      const checked = schema.safeParse(values, { error: (issue) => describeIssue(issue, t) });
      if (checked.success) return { values: checked.data, errors: {} };
      const errors: FieldErrors<TestCaseFormValues> = {};
      for (const { path, code, message } of checked.error.issues) {
        // The path becomes a dotted name that `set` nests again: `steps`, 2, `title` ends up in
        // `errors.steps[2].title`. A later issue with the same path replaces the earlier one.
        set(errors, path.join('.'), { type: code, message });
      }
      return { values: {}, errors };
    },
    [t],
  );
}

function describeIssue(issue: core.$ZodRawIssue, t: Translate): string {
  if (issue.code !== 'too_big') return t('caseScreens.validation.invalid');
  // Only a list has too many entries; any other excess is told as a length.
  const key = issue.origin === 'array' ? 'tooMany' : 'tooLong';
  return t(`caseScreens.validation.${key}`, { max: Number(issue.maximum) });
}

/** The message of a field, or of the first faulty entry of a list. */
export function messageOf(error: unknown): string | undefined {
  // Entries without a fault give undefined and are passed over, so a fault in the third entry
  // alone still comes out.
  if (Array.isArray(error)) return error.map(messageOf).find(Boolean);
  const message =
    typeof error === 'object' && error !== null && 'message' in error ? error.message : undefined;
  return typeof message === 'string' ? message : undefined;
}
