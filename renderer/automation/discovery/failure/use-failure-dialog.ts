import { useState } from 'react';

type Options = {
  /** What is wrong by itself, without anybody having pressed anything. */
  standing: unknown;
  /** The same for the same trouble; none while there is none. */
  standingKey: string | undefined;
  /** Whether the page can be seen. */
  isShown: boolean;
};

/** Holds the failure that the user is told of. One that lasts is told once, until it has been gone. */
export function useFailureDialog({ standing, standingKey, isShown }: Options) {
  const [failure, setFailure] = useState<{ error: unknown; isOpen: boolean }>();
  const [toldKey, setToldKey] = useState<string>();
  const report = (error: unknown) => setFailure({ error, isOpen: true });

  if (standingKey !== toldKey && (isShown || !standingKey)) {
    setToldKey(standingKey);
    if (standingKey && !failure?.isOpen) report(standing);
  }

  // The dialog keeps its texts while it goes.
  const close = () => setFailure((last) => last && { ...last, isOpen: false });
  return {
    error: failure?.error,
    isOpen: isShown && failure?.isOpen === true,
    report,
    close,
    /** Goes by what is wrong now: after another attempt the same trouble is told again. */
    recheck: () => {
      close();
      setToldKey(undefined);
    },
  };
}
