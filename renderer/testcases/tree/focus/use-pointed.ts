import { useMemo, useState } from 'react';

/**
 * Whether an element is pointed at. Controls that only show then are drawn only then, as most of what a scrolled
 * list costs in time and memory would be icons that nobody sees.
 */
export function usePointed() {
  const [isPointed, setIsPointed] = useState(false);
  const pointerProps = useMemo(
    () => ({ onPointerEnter: () => setIsPointed(true), onPointerLeave: () => setIsPointed(false) }),
    [],
  );
  return [isPointed, pointerProps] as const;
}
