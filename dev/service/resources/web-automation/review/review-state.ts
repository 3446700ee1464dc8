/*
 * Reads a run's standing from its stored reviews, where a run without any counts as PENDING at
 * version 0, so that its first decision becomes version 1.
 */
import type { WebReviewStatus } from '../../../../../shared/contracts/web-runs/web-run.ts';
import type { Records } from '../../../records/records.ts';
import type { WebReview } from '../../../records/web-automation.ts';

/**
 * Takes the first row as the latest review, so the store has to hand out the newest one first.
 */
export function lastReview(db: Records, run: { id: string }): WebReview | undefined {
  return db.webReviews.where({ runId: run.id }).first();
}

export function reviewState(
  db: Records,
  run: { id: string },
): { reviewStatus: WebReviewStatus; reviewVersion: number } {
  const review = lastReview(db, run);
  return { reviewStatus: review?.status ?? 'PENDING', reviewVersion: review?.version ?? 0 };
}
