import type { DesktopScope } from '../../../core/data/desktop-scope.ts';

type Props = { scope: DesktopScope; projectId: string; versionId: string; enabled: boolean };

/** Chooses, from reviewed runs, the version that is repeated. */
export function VersionValidationPanel(_props: Props) {
  return null;
}
