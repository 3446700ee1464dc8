import { useEffect, useState } from 'react';

/** A part of a screen with much code of its own. One record stands for it wherever it is used. */
export type LazyPart<Part> = { load: () => Promise<Part>; loaded?: Part };

/**
 * Begins to load the part when a component that may need it shows, and gives nothing until then; nor after a
 * failure, so the component must be of use without.
 */
export function useLazyPart<Part>(part: LazyPart<Part>): Part | undefined {
  const [, setIsLoaded] = useState(false);
  useEffect(() => {
    if (part.loaded) return;
    part.load().then(
      (loaded) => {
        part.loaded = loaded;
        setIsLoaded(true);
      },
      () => {},
    );
  }, [part]);
  return part.loaded;
}
