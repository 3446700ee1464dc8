import type { Tag } from '../../core/data/designs/tags.ts';

type Props = {
  projectId: string;
  tags?: readonly Tag[];
  selectedTagNames?: readonly string[];
  /** Counts only where no names are given. */
  selectedTagIds?: readonly string[];
  onTagFilterChange: (names: string[]) => void;
  maxTags?: number;
  isLoading?: boolean;
  isError?: boolean;
  isRetrying?: boolean;
  onRetry?: () => void;
};

export function WorkspaceTagFilter(_props: Props) {
  return null;
}
