/*
 * Creates a sample project and its members as if at an earlier time, and defines the day that the
 * sample files count in.
 */
import type { Clock } from '../core/clock.ts';
import type { Project, Role } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { addProject } from '../resources/projects/projects.ts';
import { type Person, people } from './people.ts';

/**
 * In milliseconds, the unit in which the clock takes its distances.
 */
export const day = 86_400_000;

type SampleProject = {
  id: string;
  title: string;
  description: string;
  daysOld: number;
  owner: Person;
  /**
   * Members besides the owner, who is given to the project itself as its user.
   */
  others: Partial<Record<Person, Role>>;
};

export function addSampleProject(db: Records, clock: Clock, sample: SampleProject): Project {
  const { id, title, description, daysOld, owner, others } = sample;
  return clock.back(daysOld * day, () => {
    const project = addProject(db, {
      id,
      title,
      description,
      userId: people[owner].id,
      status: 'ACTIVE',
      logoKey: null,
      androidPackage: null,
      iosBundleId: null,
      webUrl: null,
      slackWebhookUrl: null,
    });
    // Object.entries widens the keys to string, hence the cast below.
    for (const [person, role] of Object.entries(others)) {
      db.members.add({ projectId: id, userId: people[person as Person].id, role });
    }
    return project;
  });
}
