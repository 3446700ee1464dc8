import { escapeMarkup } from '../../../../common/markup.ts';
import type { Records } from '../../../records/records.ts';
import type { StoredWebRun } from '../../../records/web-automation.ts';

/** Leaves a memo at the test record; what the result changes there is up to a person. */
export function tellResult(db: Records, run: StoredWebRun): void {
  const record = db.testRecords.find(run.recordId);
  if (!record || run.verdict === 'NOT_EVALUATED') return;
  const { snapshot } = db.webSnapshots.where({ runId: run.id }).first() ?? {};
  const steps = db.webSteps.where({ runId: run.id });
  const done = `${steps.where({ status: 'COMPLETED' }).count()}/${steps.count()}`;
  const text = [run.verdict, snapshot?.environment.name, `v${snapshot?.script.version}`, done].join(' · ');
  db.memos.add({
    recordId: record.id,
    authorId: run.requestedById,
    contentHTML: `<p>${escapeMarkup(text)}</p>`,
    webRunId: run.id,
  });
}
