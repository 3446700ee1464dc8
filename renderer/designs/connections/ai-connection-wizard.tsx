import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { DesignGraphVersion } from '../../core/data/version-tokens.ts';

type Props = {
  projectId: string;
  designs: readonly Design[];
  existingConnections: readonly DesignConnection[];
  expectedVersion: DesignGraphVersion | '';
  onBack: () => void;
};

export function AiConnectionWizard(_props: Props) {
  return null;
}
