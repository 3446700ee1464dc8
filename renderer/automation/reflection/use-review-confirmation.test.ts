/*
 * Checks that a confirmation doesn't survive a change of the review or the attempt, not even one
 * that is undone at once.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useReviewConfirmation } from './use-review-confirmation.ts';

test('whatever changes in what was confirmed has to be confirmed again, even when it changes back', () => {
  const seen = { review: 'passes', attempt: 'with one event' };
  const { result, rerender } = renderHook(({ review, attempt }) => useReviewConfirmation(review, attempt), {
    initialProps: seen,
  });
  const changes = [
    { ...seen, review: 'fails' },
    { ...seen, attempt: 'with two events' },
  ];
  for (const change of changes) {
    act(() => result.current.confirm(true));
    expect(result.current.isConfirmed).toBe(true);
    rerender(change);
    rerender(seen);
    expect(result.current).toMatchObject({ isConfirmed: false, needsRecheck: true });
    // Clears `needsRecheck`, so that the second change can't pass on the flag left by the first.
    act(() => result.current.settle(false));
  }
});
