import type { FieldError, FieldErrors, FieldValues, Resolver } from 'react-hook-form';
import type { z } from 'zod';

/** Has a flat form checked by its schema; each field gets the message of the first rule that it breaks. */
export function schemaResolver<Input extends FieldValues, Output>(
  schema: z.ZodType<Output, Input>,
): Resolver<Input, unknown, Output> {
  return (values) => {
    const checked = schema.safeParse(values);
    if (checked.success) return { values: checked.data, errors: {} };
    const errors: Record<string, FieldError> = {};
    for (const issue of checked.error.issues) {
      const { path, code, message } = issue;
      const isTooLong = issue.code === 'too_big' && issue.origin === 'string';
      const types = isTooLong ? { maxLength: String(issue.maximum) } : undefined;
      errors[String(path[0])] ??= { type: code, message, ...(types && { types }) };
    }
    return { values: {}, errors: errors as FieldErrors<Input> };
  };
}
