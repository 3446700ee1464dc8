import { useRef } from 'react';
import type { ScenarioGeneration } from '../../../core/data/scenario-authoring/generation-records.ts';
import { useConfirmation } from '../validation/use-confirmation.ts';
import type { ScenarioGenerationWork } from './use-scenario-generation.ts';

/** Lets the user confirm that a candidate is right, which saves it as a version. */
export function useCandidateReview(work: ScenarioGenerationWork, candidate: ScenarioGeneration) {
  const { id: generationId, revision, reviewHash } = candidate;
  const confirmation = useConfirmation(`${generationId} ${revision}`);
  const isRunning = useRef(false);
  const isReviewable =
    candidate.status === 'REVIEW_REQUIRED' &&
    candidate.appId === work.app.id &&
    candidate.contextCurrent &&
    Boolean(candidate.preview?.length) &&
    Boolean(reviewHash) &&
    !work.candidate.error;
  const canReview = isReviewable && !work.isLocked;

  async function accept(): Promise<void> {
    if (!canReview || !reviewHash || isRunning.current || !confirmation.demand()) return;
    isRunning.current = true;
    const request = { projectId: work.projectId, generationId, expectedRevision: revision, reviewHash };
    try {
      const version = await work.accept.mutateAsync(request);
      work.choose({ saved: { generationId, versionNumber: version.versionNumber } });
      work.onAccepted(version);
    } catch {
      // The panel shows the error of the mutation.
    } finally {
      isRunning.current = false;
    }
  }

  return { canReview, confirmation, accept: () => void accept() };
}
