import { projectId } from './mobile-agent.fixture.ts';
import type { Service } from './service.ts';

/** Lists the runs that begin from now on: the sample brings some of its own. */
export function watchRuns({ control }: Service) {
  const { webRuns } = control.records;
  const before = new Set(
    webRuns
      .where({})
      .all()
      .map(({ id }) => id),
  );
  return () =>
    webRuns
      .where({})
      .all()
      .filter(({ id }) => !before.has(id));
}

/** What a page asks for to run the sample's script that begins at this address, and where its login is kept. */
export async function readStart({ control, origin }: Service, address: string) {
  const { webScripts, testRecords } = control.records;
  const scripts = webScripts.where({ projectId }).all();
  const script = scripts.find(({ definition }) => {
    const [first] = definition.steps;
    return first?.action === 'navigate' && first.url === address;
  });
  if (!script) throw new Error(`No script begins at ${address}`);
  const recordId = testRecords.where({ testCaseId: script.testCaseId }).first()?.id ?? '';
  const path = `/api/projects/${projectId}/web-execution-setup?recordId=${recordId}`;
  const { data: setup } = await control.as('seoyeon', 'GET', path);
  const [{ id: environmentId, version: expectedEnvironmentVersion }] = setup.environments;
  const request = {
    projectId,
    scriptId: script.id,
    expectedScriptVersion: script.version,
    recordId,
    expectedRecordVersion: setup.recordVersion,
    expectedScriptHash: script.definitionHash,
    expectedEnvironmentVersion,
    captureEvidence: false,
  };
  const user = { serverUrl: origin, userId: 'usr_seoyeon', projectId };
  return { request, scope: { ...user, recordId, environmentId, expectedEnvironmentVersion } };
}
