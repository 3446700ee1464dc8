import { Card, Center, Loader, Stack } from '@mantine/core';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { DesignTagFilter } from '../../core/data/designs/design-tag-filter.ts';
import { isWorkspaceCapacityError } from '../../core/data/designs/mapping.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { WorkspaceTagFilter } from '../tags/workspace-tag-filter.tsx';
import { DesignPanelView } from './design-panel-view.tsx';

type Props = {
  projectId: string;
  readOnly: boolean;
  navigate: (path: string) => void;
  filter: DesignTagFilter;
  selectedTagNames: readonly string[];
  designChoice: string;
  onTagFilterChange: (names: string[]) => void;
  /** The chosen names are still being looked up among the project's tags. */
  isTagsResolving: boolean;
};

/** What can still be shown of a workspace that is too large to be listed whole. */
export function CapacityDesignView(props: Props) {
  const { projectId, readOnly, navigate, filter, selectedTagNames, onTagFilterChange, isTagsResolving } =
    props;
  const { t } = useTranslation();
  const graph = useDesignGraphSnapshot(projectId, filter, { enabled: !isTagsResolving });
  const isReady = !isTagsResolving && !graph.isPlaceholderData && graph.data?.complete;
  return (
    <Stack gap="sm">
      <Card withBorder>
        <WorkspaceTagFilter
          projectId={projectId}
          selectedTagNames={selectedTagNames}
          onTagFilterChange={onTagFilterChange}
        />
      </Card>
      {graph.isError && (
        <FailureAlert action={t('common.retry')} isBusy={graph.isFetching} onAction={() => graph.refetch()}>
          {t(
            isWorkspaceCapacityError(graph.error)
              ? 'api.error.workspace.capacity'
              : 'mapping.snapshot.loadError',
          )}
        </FailureAlert>
      )}
      {isReady && (
        <DesignPanelView
          key={projectId}
          projectId={projectId}
          readOnly={readOnly}
          navigate={navigate}
          designs={graph.data?.designs}
          workspaceFilter={filter}
          selectedTagNames={selectedTagNames}
          designChoice={props.designChoice}
        />
      )}
      {!graph.isError && !isReady && (
        <Center p="xl">
          <Loader aria-label={t('common.loading')} />
        </Center>
      )}
    </Stack>
  );
}
