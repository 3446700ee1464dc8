/*
 * Plays the desktop's part in a web run, so that tests can go through it over HTTP. The returned
 * functions share one target id and one set of proof headers. A run is created, claimed, told of
 * in events and cleaned up; `begin` does the first two and hands back the rest.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import type { WebRunGrant } from '../../shared/contracts/web-runs/web-run-protocol.ts';
import { mobileTester, projectId } from './mobile-agent.fixture.ts';
import type { Service } from './service.ts';

const secret = () => randomBytes(32).toString('hex');

/** Speaks to the service as the main process of a desktop that tests the sample's site. */
export async function connectWebComputer(service: Service) {
  const { agentToken } = await mobileTester(service).connectAgent();
  const localTargetId = randomUUID();
  // Shared and changed on the way: `claim` adds the run's proof, and requests made afterwards
  // carry it.
  const proofs: Record<string, string> = {
    'x-vostrel-agent-token': agentToken,
    'x-vostrel-target-proof': secret(),
  };

  async function tell(method: string, path: string, body?: object, headers: Record<string, string> = proofs) {
    const response = await fetch(`${service.origin}/api/${path}`, {
      method,
      headers,
      ...(body && { body: JSON.stringify(body) }),
    });
    const { data, messageKey } = JSON.parse(await response.text());
    return { status: response.status, data, messageKey };
  }
  // Signs in anew for each request, so no call depends on the age of an earlier token.
  const signedIn = () => ({ ...proofs, authorization: `Bearer ${service.control.signIn('seoyeon').token}` });
  const ask = (method: string, path: string, body?: object) =>
    tell(method, `projects/${projectId}/${path}`, body, signedIn());

  const register = () => ask('POST', 'web-local-targets', { localTargetId, evidenceProtocolVersion: 1 });

  /** Asks for a run of the sample test case with this title. */
  async function create(title: string, more?: object) {
    const { testCases, testRecords } = service.control.records;
    const testCase = testCases.where({ projectId, title }).first();
    const recordId = testRecords.where({ testCaseId: testCase?.id ?? '' }).first()?.id;
    const { data: setup } = await ask('GET', `web-execution-setup?recordId=${recordId}`);
    const [script] = setup.scripts;
    // The versions and the hash come from the setup just read, so the request fits the current
    // state. `more` is spread last, which lets a test replace any field, say with an outdated
    // version.
    const request = {
      captureEvidence: true,
      scriptId: script.id,
      expectedScriptVersion: script.version,
      recordId,
      localTargetId,
      idempotencyKey: randomUUID(),
      expectedRecordVersion: setup.recordVersion,
      expectedScriptHash: script.hash,
      expectedEnvironmentVersion: setup.environments[0].version,
      ...more,
    };
    // The request is returned too, so a test can send it again under the same idempotency key.
    return { request, ...(await ask('POST', 'automation-runs', request)) };
  }

  // Hands back the reply as a promise, so a test can send two claims at once or repeat one with
  // its key. The proof is set before the request, as `signedIn` copies the headers when called. A
  // second claim replaces the proof for all later requests.
  function claim(runId: string, claimKey: string = randomUUID()) {
    const [executionToken, cleanupToken] = [secret(), secret()];
    proofs['x-vostrel-run-proof'] = executionToken;
    const claim = { claimKey, executionToken, cleanupToken };
    const report = { kind: 'CLAIMED', projectId, runId, cleanupToken, cleanupConfirmed: true };
    return { claim, report, reply: ask('POST', `automation-runs/${runId}/claim`, claim) };
  }

  /** Creates and claims a run. */
  async function begin(title: string) {
    const { id: runId } = (await create(title)).data.run;
    const { report, reply } = claim(runId);
    const grant = (await reply).data as WebRunGrant;
    const heartbeat = async () => (await ask('POST', `automation-runs/${runId}/heartbeat`, {})).data;
    const events = (events: object[], recovery?: true) =>
      ask('POST', `automation-runs/${runId}/events`, { events, ...(recovery && { recovery }) });
    // Bound to the report of this claim, whose cleanup token it has to carry.
    return { runId, grant, heartbeat, events, cleanUp: () => cleanUp(report) };
  }

  // Goes with the proofs alone, without a signed-in person.
  const cleanUp = (report: object) =>
    tell('POST', `web-automation/local-targets/${localTargetId}/cleanup`, report);
  const view = async (runId: string) => (await ask('GET', `automation-runs/${runId}`)).data;

  return { ask, register, create, claim, begin, cleanUp, view };
}
