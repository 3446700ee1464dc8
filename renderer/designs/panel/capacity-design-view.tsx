import type { DesignTagFilter } from '../../core/data/designs/design-tag-filter.ts';

type Props = {
  projectId: string;
  readOnly: boolean;
  navigate: (path: string) => void;
  filter: DesignTagFilter;
  selectedTagNames: readonly string[];
  onTagFilterChange: (names: string[]) => void;
  /** The chosen names are still being looked up among the project's tags. */
  isTagsResolving: boolean;
};

/** What can still be shown of a workspace that is too large to be listed whole. */
export function CapacityDesignView(_props: Props) {
  return null;
}
