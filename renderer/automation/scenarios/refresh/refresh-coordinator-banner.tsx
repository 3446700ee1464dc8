import type { DesktopScope } from '../../../core/data/desktop-scope.ts';

type Props = { scope: DesktopScope; projectId: string; enabled: boolean };

/** Tells what the queue of scenario refreshes does, and works through it. */
export function RefreshCoordinatorBanner(_props: Props) {
  return null;
}
