/*
 * Fills the records with one of three sizes of sample data, where each size contains the smaller
 * ones. People are added first, because owners, members and authors refer to their ids. Each
 * project is created before its contents, which are given the project that addSampleProject
 * returns.
 */
import type { Clock } from '../core/clock.ts';
import type { Records } from '../records/records.ts';
import { fillDalmuri } from './dalmuri.ts';
import { addManyTestCases } from './large.ts';
import { addPeople, people } from './people.ts';
import { addSampleProject } from './projects.ts';
import { addTestCases, writtenTestCases } from './test-cases.ts';

/** People alone; people with their projects; or those and a project with ten thousand test cases. */
export type Sample = 'empty' | 'full' | 'large';

export function addSample(db: Records, clock: Clock, sample: Sample, testedSite: string): void {
  addPeople(db);
  if (sample === 'empty') return;

  const dalmuri = addSampleProject(db, clock, {
    id: 'prj_dalmuri',
    title: '달무리 Dalmuri',
    description: 'Night trains and ferries between Korea and Japan',
    daysOld: 60,
    owner: 'seoyeon',
    others: { haruto: 'EDITOR', emma: 'VIEWER' },
  });
  // The tested site matters to this project alone, for its web automation.
  fillDalmuri(db, clock, dalmuri, testedSite);

  const harbour = addSampleProject(db, clock, {
    id: 'prj_harbour',
    title: '港の窓口 Harbour Desk',
    description: 'What port officers work with',
    daysOld: 90,
    owner: 'haruto',
    others: { seoyeon: 'ADMIN', emma: 'EDITOR' },
  });
  addTestCases(db, harbour, people.haruto.id, writtenTestCases('harbour-desk.en.md'));

  const tablets = addSampleProject(db, clock, {
    id: 'prj_tablets',
    title: 'Dalmuri for tablets',
    description: 'Became part of the app',
    daysOld: 400,
    owner: 'seoyeon',
    others: {},
  });
  // Takes the first four sections of a file that Dalmuri uses in full.
  addTestCases(db, tablets, people.seoyeon.id, writtenTestCases('booking.en.md').slice(0, 4));
  // Projects are created ACTIVE, so this one is archived once its test cases are in.
  db.projects.change(tablets, { status: 'ARCHIVED' });

  if (sample === 'large') {
    const large = addSampleProject(db, clock, {
      id: 'prj_large',
      title: 'Ten thousand test cases',
      description: '',
      daysOld: 30,
      owner: 'seoyeon',
      others: { haruto: 'EDITOR' },
    });
    // The sections of the three files become one list, in this sequence, and the test cases repeat
    // it in three languages.
    addManyTestCases(db, large, ['start.ko.md', 'booking.en.md', 'journey.ja.md'].flatMap(writtenTestCases));
  }
}
