import { useState } from 'react';

/** The user's confirmation of what is on screen. It has to be given again once that changes. */
export function useConfirmation(subject: string | undefined) {
  const [confirmed, setConfirmed] = useState<string>();
  const [isAsked, setIsAsked] = useState(false);
  const isGiven = subject !== undefined && confirmed === subject;
  return {
    isGiven,
    isMissing: isAsked && !isGiven,
    give: (isTicked: boolean) => setConfirmed(isTicked ? subject : undefined),
    /** Answers whether it was given, and asks for it where it wasn't. */
    demand: () => {
      setIsAsked(!isGiven);
      return isGiven;
    },
    withdraw: () => {
      setConfirmed(undefined);
      setIsAsked(false);
    },
  };
}

export type Confirmation = ReturnType<typeof useConfirmation>;
