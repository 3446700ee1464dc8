import type { StepResultStatus } from '../../core/data/milestones/milestone-records.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { usePendingJudgements, useSaveStepResults } from '../../core/data/test-records/use-step-results.ts';
import { logClientError } from '../../core/errors/log/log-client-error.ts';
import type { ShownStep } from './shown-steps.ts';

/** Sets how steps went. What was chosen shows at once, and gives way to what is stored when it is refused. */
export function useStepJudging(place: RecordPlace) {
  const { mutateAsync: save } = useSaveStepResults();
  const pendingStatus = usePendingJudgements(place);

  /** `seen` is the step as it is stored, and `title` names it to whoever has gone on meanwhile. */
  function judge(seen: ShownStep, title: string, status: StepResultStatus): void {
    save({ place, seen, title, change: { status } }).catch((error: unknown) =>
      logClientError('client.test_record.step_status_update.failed', error),
    );
  }
  return { judge, pendingStatus };
}
