import { useState } from 'react';

type Options = {
  /** A lasting failure, which no press of a button has caused. */
  standing: unknown;
  /** Identifies the lasting failure; undefined while there is none. */
  standingKey: string | undefined;
  /** Whether the page can be seen. */
  isShown: boolean;
};

/** Holds the failure that the dialog shows. A lasting one opens it only once, and closes it when it is gone. */
export function useFailureDialog({ standing, standingKey, isShown }: Options) {
  const [failure, setFailure] = useState<{ error: unknown; isOpen: boolean; key?: string }>();
  const [toldKey, setToldKey] = useState<string>();
  const report = (error: unknown) => setFailure({ error, isOpen: true });

  if (standingKey !== toldKey && (isShown || !standingKey)) {
    setToldKey(standingKey);
    if (failure?.key && failure.key !== standingKey) setFailure({ ...failure, isOpen: false });
    if (standingKey && (!failure?.isOpen || failure.key)) {
      setFailure({ error: standing, isOpen: true, key: standingKey });
    }
  }

  // The dialog keeps its texts while it fades out.
  const close = () => setFailure((last) => last && { ...last, isOpen: false });
  return {
    error: failure?.error,
    isOpen: isShown && failure?.isOpen === true,
    report,
    close,
    /** After a new attempt, a failure that still lasts opens the dialog again. */
    recheck: () => {
      close();
      setToldKey(undefined);
    },
  };
}
