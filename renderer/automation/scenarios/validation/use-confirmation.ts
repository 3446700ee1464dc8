import { useState } from 'react';

/** The user's word for exactly what is on screen: once that changes, they have to give it again. */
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
