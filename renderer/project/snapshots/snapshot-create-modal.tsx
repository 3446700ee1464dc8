import type { Design } from '../../core/data/designs/design-records.ts';
import type { DesignTagFilter } from '../../core/data/designs/design-tag-filter.ts';
import type { WorkspaceRevision } from '../../core/data/version-tokens.ts';

type Props = {
  projectId: string;
  filter?: DesignTagFilter;
  visibleDesignIds: readonly string[];
  expectedDesignImages: readonly Pick<Design, 'id' | 'imageKey' | 'imageUrl'>[];
  workspaceRevision?: WorkspaceRevision;
  /** Null until the whole graph has been read. */
  connectionCount: number | null;
  opened: boolean;
  onClose: () => void;
  onCreated?: () => void;
};

export function SnapshotCreateModal(_props: Props) {
  return null;
}
