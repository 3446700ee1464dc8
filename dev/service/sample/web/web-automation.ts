/*
 * Gives the project a test environment, a script for each test case of one section, and a finished
 * run where the table of outcomes has one. Each test case becomes a source, then a definition,
 * then a stored script, which the run needs. The section with its test cases must already be
 * there, and so must a test record for each one that is run.
 */
import type { Clock } from '../../core/clock.ts';
import { contentHash } from '../../core/content-hash.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type { StoredWebRun } from '../../records/web-automation.ts';
import { shownEnvironment } from '../../resources/web-automation/environments.ts';
import { reportOf } from '../../resources/web-automation/review/run-report.ts';
import { addWebScript } from '../../resources/web-automation/scripts/script-versions.ts';
import { writeScript } from '../../resources/web-automation/scripts/write-script.ts';
import { webSource } from '../../resources/web-automation/web-source.ts';
import { people } from '../people.ts';
import { day } from '../projects.ts';
import { addFinishedRun, type Outcome } from './finished-runs.ts';

/** What came of the site's test cases; the one that needs an account was never run. */
const outcomes: Record<string, Outcome & { comment?: string }> = {
  'Whoever lost something reports it without an account': {
    pictures: ['lost-start', 'lost-report', 'lost-thanks'],
  },
  'The search counts what it found': {
    end: { at: 6, verdict: 'FAILED', errorCode: 'ASSERTION_MISMATCH' },
    pictures: ['found-things', 'found-scarf'],
    comment: 'It does say “1 things”.',
  },
  'The plan of the pier stays on the page': {
    end: { at: 3, verdict: 'BLOCKED', errorCode: 'POPUP_UNSUPPORTED' },
  },
};

/** The site for lost things as an environment, a script for each of its test cases, and what they found. */
export function addWebAutomation(db: Records, clock: Clock, project: Project, testedSite: string): void {
  const environment = db.testEnvironments.add({
    projectId: project.id,
    name: 'Lost and found, staging',
    kind: 'STAGING',
    baseUrl: testedSite,
    allowedOrigins: [testedSite],
    version: 1,
    disabled: false,
  });
  const place = { projectId: project.id, title: 'Lost and found' };
  const section = db.testCaseSections.where(place).first();
  for (const testCase of db.testCases.where({ testCaseSectionId: section?.id ?? null }).all()) {
    const brief = { source: webSource(db, testCase), environment: shownEnvironment(environment) };
    const definition = writeScript({ ...brief, credentialFields: ['username', 'password'] });
    // Stops the whole sample instead of leaving a test case without its script.
    if (!definition) throw new Error(`No script for ${testCase.title}`);
    const script = addWebScript(db, testCase, environment, definition);
    // Found by the exact title. A test case without an entry keeps its script but gets no run, so
    // a title changed in the plan has to change in the table too.
    const outcome = outcomes[testCase.title];
    if (!outcome) continue;
    // A more negative shift is later, as with the events of a run: the approval at -1.1 follows a
    // tenth of a day after the run at -1.
    const run = clock.back(-day, () => addFinishedRun(db, clock, project, environment, script, outcome));
    const { comment } = outcome;
    if (comment) clock.back(-1.1 * day, () => approve(db, clock, run, comment));
  }
}

/**
 * The hash ties the approval to the report as it stands now, so the run has to be complete before
 * this is called.
 */
function approve(db: Records, clock: Clock, run: StoredWebRun, comment: string): void {
  db.webReviews.add({
    runId: run.id,
    version: 1,
    status: 'APPROVED',
    reportHash: contentHash(reportOf(db, clock, run)),
    actorId: people.seoyeon.id,
    comment,
  });
}
