import { Loader } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** There is more, and nothing stands in its way. */
  isAwaited: boolean;
  isLoading: boolean;
  onReach: () => unknown;
};

/** Stands below a list and asks for more of it whenever it is in view. */
export function NextPage({ isAwaited, isLoading, onReach }: Props) {
  const { t } = useTranslation();
  const end = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!isAwaited || !end.current) return undefined;
    // A new observer reports at once, so that reading goes on while the end of the list is still in view.
    const observer = new IntersectionObserver((entries) => {
      if (entries.some((entry) => entry.isIntersecting)) onReach();
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [isAwaited, onReach]);
  return (
    <div ref={end} className="vostrel-milestone-project-view__next-page">
      {isLoading && <Loader size="sm" aria-label={t('common.loading')} />}
    </div>
  );
}
