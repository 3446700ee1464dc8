import type { UseQueryResult } from '@tanstack/react-query';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { useFocusBehind } from '../core/controls/focus/use-focus-behind.ts';
import { DetailPage } from '../core/controls/pages/detail-page.tsx';
import { CapacityErrorPanel } from '../core/controls/states/capacity-error-panel.tsx';
import { QueryRetryStatus } from '../core/controls/states/query-retry-status.tsx';

type Props = Pick<ComponentProps<typeof CapacityErrorPanel>, 'fallbackMessageKey'> & {
  className: string;
  queries: readonly UseQueryResult<unknown, unknown>[];
  /** Stands there until everything has been read for the first time. */
  skeleton: ReactNode;
  /** The screen, as soon as there is all that it needs. */
  children: ReactNode;
};

/**
 * A page for results of AI. After a failed reading the failure only hides them until the next one succeeds, as they
 * took minutes and were paid for.
 */
export function CoveredScreen({ className, queries, fallbackMessageKey, skeleton, children }: Props) {
  const hasFailed = queries.some(({ isError }) => isError);
  const screen = useRef<HTMLDivElement>(null);
  useFocusBehind(screen, hasFailed);
  return (
    <DetailPage className={className}>
      {hasFailed && <CapacityErrorPanel queries={queries} fallbackMessageKey={fallbackMessageKey} />}
      {children && (
        <div ref={screen} className={`${className}__screen`} hidden={hasFailed}>
          {children}
        </div>
      )}
      {!children && !hasFailed && (
        <div className={`${className}__screen`} aria-busy>
          <QueryRetryStatus failureCount={Math.max(...queries.map(({ failureCount }) => failureCount))} />
          {skeleton}
        </div>
      )}
    </DetailPage>
  );
}
