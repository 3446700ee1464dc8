import { useEffect, useState } from 'react';

/** A part of the pages whose code is loaded only when it is needed. All places that use the part share one record. */
export type LazyPart<Part> = { load: () => Promise<Part>; loaded?: Part };

export async function loadPart<Part>(part: LazyPart<Part>): Promise<void> {
  part.loaded ??= await part.load();
}

/** Begins to load the part when a component that may need it shows. */
export function useLazyPart<Part>(part: LazyPart<Part>): { loaded?: Part | undefined; failure?: unknown } {
  const [, setIsLoaded] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  const { loaded } = part;
  useEffect(() => {
    if (!loaded) loadPart(part).then(() => setIsLoaded(true), setFailure);
  }, [part, loaded]);
  return { loaded, failure };
}
