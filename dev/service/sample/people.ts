import type { Records } from '../records/records.ts';

/** Everybody who can sign in. The ids are part of the addresses that tests use. */
export const people = {
  seoyeon: { id: 'usr_seoyeon', name: '김서연', email: 'seoyeon.kim@dalmuri.example' },
  haruto: { id: 'usr_haruto', name: '田中 陽斗', email: 'haruto.tanaka@dalmuri.example' },
  emma: { id: 'usr_emma', name: 'Emma Lindqvist', email: 'emma.lindqvist@dalmuri.example' },
};

export type Person = keyof typeof people;

export function addPeople(db: Records): void {
  for (const person of Object.values(people)) db.users.add({ ...person, profileImageUrl: null });
}
