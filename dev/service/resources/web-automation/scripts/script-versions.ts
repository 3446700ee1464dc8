/*
 * Stores web scripts as numbered versions of a test case and tells whether one still fits.
 * addWebScript saves hashes of the test case and the environment with the script, and
 * isScriptCurrent works both out again and compares, so nothing has to mark scripts as outdated
 * when their inputs change.
 */
import type { WebScriptDefinition } from '../../../../../shared/contracts/web-runs/web-script.ts';
import { contentHash } from '../../../core/content-hash.ts';
import type { Records } from '../../../records/records.ts';
import type { TestCase } from '../../../records/test-cases.ts';
import type { TestEnvironment, WebScript } from '../../../records/web-automation.ts';
import { environmentHash } from '../environments.ts';
import { webSource } from '../web-source.ts';

/** The one that desktops generate with. */
export const webModel = 'vrx/qwen3.8-flash';
export const promptVersion = '1';

export function addWebScript(
  db: Records,
  testCase: TestCase,
  environment: TestEnvironment,
  definition: WebScriptDefinition,
  createdAt?: string,
): WebScript {
  const testCaseId = testCase.id;
  // Versions count per test case across all its environments: if the highest is 4, the next is 5,
  // even for another environment.
  return db.webScripts.add({
    projectId: testCase.projectId,
    testCaseId,
    environmentId: environment.id,
    version: db.webScripts.where({ testCaseId }).highest('version') + 1,
    definition,
    definitionHash: contentHash(definition),
    sourceHash: contentHash(webSource(db, testCase)),
    environmentHash: environmentHash(environment),
    model: webModel,
    promptVersion,
    ...(createdAt && { createdAt }),
  });
}

/** Whether test case and environment are still those that the script was written for. */
export function isScriptCurrent(db: Records, script: WebScript): boolean {
  // Either may be gone by now. The checks for undefined come first, as the hashes need both
  // records.
  const testCase = db.testCases.find(script.testCaseId);
  const environment = db.testEnvironments.find(script.environmentId);
  return (
    testCase !== undefined &&
    environment !== undefined &&
    !environment.disabled &&
    contentHash(webSource(db, testCase)) === script.sourceHash &&
    environmentHash(environment) === script.environmentHash
  );
}
