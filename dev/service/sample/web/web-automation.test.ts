/*
 * Plays every script of the sample in a browser against the tested site and compares the result
 * with the finished runs that the sample made up. One site and one service serve the whole file;
 * the site starts first because the service writes its address into the sample. Events of the new
 * run are posted to the service, so both runs can be read from the same records.
 */
import { randomUUID } from 'node:crypto';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { runWebExecution } from '../../../../main/web-runs/execution/run-web-execution.ts';
import { findWebRunBrowser } from '../../../shell/chromium/find-web-run-browser.ts';
import { deskAccount } from '../../../tested-site/counter.ts';
import { startTestedSite, type TestedSite } from '../../../tested-site/site.ts';
import { type Service, startService } from '../../service.ts';
import { connectWebComputer } from '../../web-computer.fixture.ts';

let site: TestedSite;
let service: Service;
beforeAll(async () => {
  site = await startTestedSite();
  service = await startService({ testedSite: site.origin });
});
afterAll(() => Promise.all([service.stop(), site.stop()]));

/** What a computer told of a run, without what differs each time. */
function toldOf(runId: string) {
  const { webEvents, webSteps } = service.control.records;
  return webEvents
    .where({ runId })
    .all()
    .filter(({ event }) => event.type !== 'EVIDENCE_STATE')
    .map(({ event: { type, stepId, payload } }) => {
      // Stored step ids belong to one run, so steps are compared by their id in the script. Events
      // of the run as a whole have no step and give undefined. The duration is blanked after the
      // payload is spread, and `toEqual` passes over undefined fields.
      const step = webSteps.find(stepId)?.scriptStepId;
      return { type, step, ...payload, durationMs: undefined };
    });
}

test('the sample scripts do on the tested site what the sample says of them', async () => {
  const computer = await connectWebComputer(service);
  const outcomes: Record<string, unknown> = {};
  const { webScripts, webRuns, testCases } = service.control.records;
  for (const { id: scriptId, testCaseId } of webScripts.where({}).all()) {
    // Looked up before `begin` adds another run of the same script. A script that the sample never
    // ran has none, and only the table at the end checks it.
    const former = webRuns.where({ scriptId }).first();
    const title = testCases.find(testCaseId)?.title ?? '';
    const { runId, grant, events, cleanUp } = await computer.begin(title);
    const { snapshot, inputHash, stepIds } = grant;
    const scope = {
      serverUrl: service.origin,
      userId: 'usr_seoyeon',
      projectId: 'prj_dalmuri',
      environmentId: snapshot.environment.id,
      environmentHash: snapshot.environmentHash,
      localTargetId: randomUUID(),
    };
    const { finished } = runWebExecution({
      runId,
      scope,
      snapshot,
      inputHash,
      stepIds,
      browser: { executablePath: findWebRunBrowser() ?? '' },
      browserProfileDirectory: join(tmpdir(), 'vostrel-test-profiles'),
      localApprovals: [{ origin: site.origin, addresses: ['127.0.0.1'] }],
      vault: { use: ({ field, fillNative }) => fillNative(deskAccount[field]) },
      credentialRef: randomUUID(),
      // Events go out one by one, and a refused one fails here rather than as a gap in the
      // comparison.
      onEvent: async (event) => expect((await events([event])).status).toBe(200),
      assertCurrent: async () => {},
    });
    // The logs are compared only after the run and its cleanup, since the sample's run was also
    // told to its end.
    await finished;
    await cleanUp();
    if (former) expect(toldOf(former.id)).toEqual(toldOf(runId));
    const { run, errorCode } = await computer.view(runId);
    outcomes[title] = [run.status, run.verdict, errorCode];
  }
  expect(outcomes).toEqual({
    'Whoever lost something reports it without an account': ['COMPLETED', 'PASSED', null],
    'The search counts what it found': ['COMPLETED', 'FAILED', 'ASSERTION_MISMATCH'],
    'The desk opens for whoever works there': ['COMPLETED', 'PASSED', null],
    'The plan of the pier stays on the page': ['COMPLETED', 'BLOCKED', 'POPUP_UNSUPPORTED'],
  });
});
