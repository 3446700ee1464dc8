import { useState } from 'react';

/**
 * Whether the user has confirmed what is shown. Any change of the review or of the attempt behind it takes that back
 * and asks for another look.
 */
export function useReviewConfirmation(review: string | undefined, attempt: string | undefined) {
  const [confirmed, setConfirmed] = useState<string>();
  const [needsRecheck, setNeedsRecheck] = useState(false);
  const [seenAttempt, setSeenAttempt] = useState(attempt);
  const settle = (isInDoubt: boolean) => {
    setConfirmed(undefined);
    setNeedsRecheck(isInDoubt);
  };

  if (attempt !== seenAttempt) {
    setSeenAttempt(attempt);
    settle(true);
  } else if (confirmed !== undefined && confirmed !== review) settle(true);

  return {
    isConfirmed: confirmed !== undefined,
    confirm: (isConfirmed: boolean) => setConfirmed(isConfirmed ? review : undefined),
    needsRecheck,
    /** Withdraws the confirmation. With `isInDoubt`, the user is asked to look again. */
    settle,
  };
}
