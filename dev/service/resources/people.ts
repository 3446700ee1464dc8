import type { User } from '../records/people.ts';
import type { Records } from '../records/records.ts';

/** What another record shows of a person; null when it names nobody. */
export function shownPerson<Field extends keyof User>(
  db: Records,
  userId: string | null,
  ...fields: Field[]
): Pick<User, Field> | null {
  const user = db.users.find(userId);
  return user ? (Object.fromEntries(fields.map((field) => [field, user[field]])) as Pick<User, Field>) : null;
}
