import { ScopeId } from '../../../shared/contracts/primitives.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { EvidenceFailureCode, EvidenceState } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { RunControl } from './run-control.ts';
import type { WebEvidenceRecord, WebExecutionRequest } from './web-execution.ts';

/** For taking one picture and bringing it to the store. */
const EVIDENCE_TIMEOUT_MS = 10_000;

/** Shows what the page was like after a step, and tells what became of the picture. */
export class StepEvidence {
  readonly records: WebEvidenceRecord[] = [];
  readonly #control: RunControl;
  readonly #request: Pick<WebExecutionRequest, 'onEvidence' | 'signal'>;

  constructor(control: RunControl, request: Pick<WebExecutionRequest, 'onEvidence' | 'signal'>) {
    this.#control = control;
    this.#request = request;
  }

  /** `takeScreenshot` is missing while nothing of the page may be shown. */
  async captureStepEvidence(serverStepId: string, takeScreenshot?: () => Promise<Buffer>): Promise<void> {
    const { onEvidence, signal } = this.#request;
    if (!onEvidence) return;
    if (!takeScreenshot) return this.#record(serverStepId, failed('EVIDENCE_CAPTURE_BLOCKED'));
    const ended = joinSignals(this.#control.signal, signal);
    const limit = joinSignals(ended, timeLimit(EVIDENCE_TIMEOUT_MS));
    let png: Buffer | undefined;
    let state: EvidenceState;
    try {
      const picture = await raceAbort(limit, takeScreenshot);
      png = picture;
      const stored = await raceAbort(limit, () => onEvidence(serverStepId, picture, limit));
      state = stored
        ? { status: 'STORED', artifactId: ScopeId.parse(stored.artifactId) }
        : { status: 'DELIVERED' };
    } catch {
      if (ended.aborted) throw new LocalWebBoundaryError('EXECUTION_ENDED');
      state = failed(png ? 'EVIDENCE_UPLOAD_FAILED' : 'EVIDENCE_CAPTURE_FAILED');
    }
    await this.#record(serverStepId, state);
  }

  async #record(stepId: string, state: EvidenceState): Promise<void> {
    this.records.push({ stepId, errorCode: null, ...state });
    await this.#control.emit({ type: 'EVIDENCE_STATE', stepId, payload: state });
  }
}

const failed = (errorCode: EvidenceFailureCode): EvidenceState => ({ status: 'FAILED', errorCode });
