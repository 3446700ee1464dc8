import { type RefObject, useEffect, useState } from 'react';

const none: ReadonlySet<string> = new Set();

/**
 * Names the marked parts (`data-part`) of an element that have come near the part of the page that is seen. They stay
 * in the set, as something in them may have the focus.
 */
export function useNearParts(element: RefObject<Element | null>, parts: readonly unknown[]) {
  const [near, setNear] = useState(none);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other parts are other elements.
  useEffect(() => {
    setNear(none);
    const observer = new IntersectionObserver(
      (entries) => {
        const came = entries.filter((entry) => entry.isIntersecting);
        for (const { target } of came) observer.unobserve(target);
        const keys = came.map(({ target }) => (target as HTMLElement).dataset.part ?? '');
        if (keys.length > 0) setNear((known) => new Set([...known, ...keys]));
      },
      { scrollMargin: '400px' },
    );
    for (const part of element.current?.querySelectorAll('[data-part]') ?? []) observer.observe(part);
    return () => observer.disconnect();
  }, [element, parts]);
  return near;
}
