import type { DesktopScope } from '../../core/data/desktop-scope.ts';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';

type Props = { scope: DesktopScope; run: MobileRun; attemptId: string; enabled: boolean };

/** Puts an attempt's result into a runner's record, after a look at what that changes. */
export function ReflectionPanel(_props: Props) {
  return null;
}
