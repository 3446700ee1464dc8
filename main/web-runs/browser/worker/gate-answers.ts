/*
 * Polls the files of one launch and lets its gate go on once the gate's request matches the
 * recorded browser. Polling starts in the constructor. Each round reads the receipt, keeps the
 * browser it names, and then either kills it because the launch is ending or answers the request.
 * After the one answer the rounds go on, so that an ending is still noticed.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { AuthorityBudgetLease } from '../authority-budget-lease.ts';
import type { AuthorityBudget, BrowserWorkerPlan } from '../browser-worker-plan.ts';
import { isSameProcess, type OwnedProcessIdentity, type ProcessRef } from '../owned-process-identity.ts';
import { killOwnedProcess } from '../process-ownership.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';
import { readSealedFile, writeSealedFile } from '../sealed-files.ts';
import {
  hasPlanFile,
  readWorkerReceipt,
  verifyWorkerIntent,
  writeWorkerReceipt,
} from '../worker-plan-files.ts';
import { ExecRequest } from '../worker-records.ts';

type GateAnswersOptions = {
  plan: BrowserWorkerPlan;
  lease: AuthorityBudgetLease;
  isEnding: () => boolean;
  /** Told when the gate or its process is not what was expected. */
  onFailure: () => void;
};

/**
 * Answers the gate of one launch. If the launch has to end meanwhile, its browser is killed as soon as it is recorded.
 */
export class GateAnswers {
  readonly #options: GateAnswersOptions;
  readonly #answering: Promise<void>;
  #browser: OwnedProcessIdentity | null = null;
  #isAnswered = false;
  #isOver = false;

  constructor(options: GateAnswersOptions) {
    this.#options = options;
    this.#answering = this.#answer();
  }

  /** The process that became the browser, or is about to. */
  get browser(): OwnedProcessIdentity | null {
    return this.#browser;
  }

  /** Settles when nothing more is written. */
  async stop(): Promise<void> {
    // The flag is read between rounds, so a round under way is still finished and awaited, with
    // its pause of 25 ms.
    this.#isOver = true;
    await this.#answering;
  }

  async #answer(): Promise<void> {
    while (!this.#isOver) {
      // A failed round is reported and the next one tries again, so onFailure can be called
      // repeatedly.
      await this.#answerExecRequest().catch(this.#options.onFailure);
      await wait(25);
    }
  }

  async #answerExecRequest(): Promise<void> {
    const { plan, lease, isEnding } = this.#options;
    const browser = (await readWorkerReceipt(plan))?.browser;
    if (!browser) return;
    // The first identity seen is binding: a later receipt must name the same process and group.
    assertConfirmed(!this.#browser || isSameOwner(this.#browser, browser));
    this.#browser = browser;
    if (isEnding()) {
      await killOwnedProcess(browser);
      // Reached only when the kill succeeded; after a failed one the next round tries again.
      this.#isOver = true;
      return;
    }
    if (this.#isAnswered) return;
    const request = await readExecRequest(plan);
    if (!request) return;
    assertConfirmed(isSameProcess(request.browser, browser));
    await writeExecPermit(plan, { id: request.id, browser, budget: lease.budget() });
    this.#isAnswered = true;
  }
}

export const isSameOwner = (one: OwnedProcessIdentity, other: OwnedProcessIdentity) =>
  isSameProcess(one, other) && one.groupId === other.groupId;

/**
 * Gives undefined while the gate has not asked. A request that exists must carry the plan's nonce
 * and name the plan's process as its main process, or the round fails.
 */
async function readExecRequest(plan: BrowserWorkerPlan) {
  await verifyWorkerIntent(plan);
  if (!(await hasPlanFile(plan, 'exec-request.json'))) return undefined;
  const request = ExecRequest.parse(await readSealedFile(plan, 'exec-request.json'));
  const { nonce, mainProcess } = request.browser;
  assertConfirmed(
    nonce === plan.browserNonce && plan.process !== null && isSameProcess(mainProcess, plan.process),
  );
  return request;
}

async function writeExecPermit(
  plan: BrowserWorkerPlan,
  { id, browser, budget }: { id: string; browser: OwnedProcessIdentity; budget: AuthorityBudget },
): Promise<void> {
  // The receipt comes first, so a permit never exists while the receipt still shows an earlier
  // phase.
  await writeWorkerReceipt(plan, 'PERMITTED', browser);
  const { pid, startedAt }: ProcessRef = browser;
  await writeSealedFile(plan, 'exec-permit.json', { schemaVersion: 1, id, pid, startedAt, budget });
}
