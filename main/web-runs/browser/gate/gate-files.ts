/*
 * Carries the exchange between a gate and the worker that launched it, as sealed files under one
 * plan. The configuration comes first, since it yields the plan that the request and the permit
 * need. The request then names an id and a browser identity, and a permit counts when it repeats
 * that id and that process. All three steps verify the worker's intent.
 */
import { Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { type AuthorityBudget, BrowserWorkerPlan } from '../browser-worker-plan.ts';
import { isSameProcess, type OwnedProcessIdentity } from '../owned-process-identity.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';
import { readSealedFile, writeSealedFile } from '../sealed-files.ts';
import { hasPlanFile, verifyWorkerIntent, writeWorkerReceipt } from '../worker-plan-files.ts';
import { ExecConfig, ExecPermit } from '../worker-records.ts';

type Request = { id: string; browser: OwnedProcessIdentity };

/** The plan that a gate serves, and the worker that started the launch. */
export async function readExecConfig(directory: string, key: string) {
  const receiptKey = Sha256Hex.parse(key);
  const config = ExecConfig.parse(await readSealedFile({ directory, receiptKey }, 'exec-config.json'));
  // The caller's key replaces whatever the stored plan holds in its place, so later sealed files
  // are read and written with the key that opened this one.
  const plan = BrowserWorkerPlan.parse({ ...config.plan, receiptKey });
  const { process: worker } = plan;
  assertConfirmed(plan.directory === directory && plan.execGate && worker !== null);
  await verifyWorkerIntent(plan);
  return { plan, worker, executablePath: config.executablePath };
}

/** Asks for the permit, and records for everybody which process is about to become the browser. */
export async function writeExecRequest(plan: BrowserWorkerPlan, { id, browser }: Request): Promise<void> {
  await verifyWorkerIntent(plan);
  assertConfirmed(browser.nonce === plan.browserNonce);
  assertConfirmed(plan.process !== null && isSameProcess(browser.mainProcess, plan.process));
  await writeSealedFile(plan, 'exec-request.json', { schemaVersion: 1, id, browser });
  await writeWorkerReceipt(plan, 'EXECUTABLE', browser);
}

/** `undefined` until the worker has answered. */
export async function readExecPermit(
  plan: BrowserWorkerPlan,
  { id, browser }: Request,
): Promise<AuthorityBudget | undefined> {
  await verifyWorkerIntent(plan);
  if (!(await hasPlanFile(plan, 'exec-permit.json'))) return undefined;
  const permit = ExecPermit.parse(await readSealedFile(plan, 'exec-permit.json'));
  // A permit for another id, or for a process with the same number but another start, ends the
  // wait with an error instead of prolonging it.
  assertConfirmed(permit.id === id && isSameProcess(permit, browser));
  return permit.budget;
}
