import { z } from 'zod';
import { type RefusalKey, refuse } from './refusal.ts';

export const Id = z.string().regex(/^[A-Za-z0-9_-]{1,200}$/);
export const Uuid = z.guid();
export const Moment = z.iso.datetime();

const invalidPage = 'api.error.pagination.invalid';
const count = z.coerce.number<string>(invalidPage).int(invalidPage).min(1, invalidPage);

export const Page = z.object({ page: count.default(1), size: count.max(100, invalidPage).default(20) });

/** A query parameter that may come any number of times. */
export const many = <T extends z.ZodType>(item: T) =>
  z.preprocess((value) => (value === undefined ? [] : [value].flat()), z.array(item));

/**
 * Refuses input without these fields, also where the schema would fill them in or take their absence for a value. Of
 * fields in a list one is enough.
 */
export function having<T>(schema: z.ZodType<T>, ...fields: (string | string[])[]): z.ZodType<T> {
  const isWhole = (input: unknown) =>
    typeof input === 'object' &&
    input !== null &&
    fields.every((choice) => [choice].flat().some((field) => field in input));
  return z
    .custom(isWhole, `Must have ${fields.map((choice) => [choice].flat().join(' or ')).join(', ')}`)
    .pipe(schema);
}

/** Reads input or refuses it. A schema's own message keys tell the client which field is wrong and why. */
export function read<T>(schema: z.ZodType<T>, input: unknown, key: RefusalKey): T {
  const result = schema.safeParse(input);
  if (result.success) return result.data;
  const issues = result.error.issues.filter((issue) => issue.message.startsWith('api.error.'));
  const fieldErrors = Object.fromEntries(issues.map((issue) => [issue.path.join('.'), issue.message]));
  const message = z.prettifyError(result.error);
  const [first] = issues;
  return first
    ? refuse(400, first.message as RefusalKey, { message, fieldErrors })
    : refuse(400, key, { message });
}
