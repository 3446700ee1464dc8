import { removeBrowserProfile } from '../browser/browser-profile.ts';
import { awaitNothingMarked } from '../browser/process-ownership.ts';
import { removeAbandonedPlans } from '../browser/reclaim-browser-worker.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';

type Folders = Record<'browserWorkerDirectory' | 'browserProfileDirectory', string>;

/** Removes all that is kept of runs, unless something of the last one still runs: nobody else knows of it. */
export async function forgetRuns(journal: WebRunJournal, folders: Folders): Promise<void> {
  const marks = readMarks(journal);
  if (marks.length > 0) await awaitNothingMarked(marks);
  journal.clear();
  await removeAbandonedPlans(folders.browserWorkerDirectory);
  await removeBrowserProfile(folders.browserProfileDirectory);
}

/** The words on the command lines of the run's processes. */
function readMarks(journal: WebRunJournal): string[] {
  const entry = journal.current();
  const { nonce, browserNonce } = entry?.browserWorker ?? {};
  return [nonce, browserNonce, entry?.browserProcess?.nonce].filter((mark) => mark !== undefined);
}
