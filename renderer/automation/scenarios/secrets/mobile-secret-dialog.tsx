import type { DesktopScope } from '../../../core/data/desktop-scope.ts';

type Props = {
  scope: DesktopScope & { projectId: string };
  opened: boolean;
  onClose: () => void;
  onSelect: (name: string) => void;
  initialName: string;
  enabled: boolean;
  /** The only name that may be registered. */
  fixedName?: string;
};

/** Keeps values that scenarios type on this computer alone, under names. */
export function MobileSecretDialog(_props: Props) {
  return null;
}
