/*
 * Fills the panel when no project is chosen: the query view covers loading and failure, and an
 * empty list brings an invitation to register a project.
 */
import { Button, Center } from '@mantine/core';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/** Where there is no project to show: the list is loading or has failed, or there is none yet. */
export function NoProject() {
  const { t } = useTranslation();
  const { isOnline, list, openRegistration } = useShell();
  // The length is 0 only for a list that has arrived. Before that it is undefined, so nobody reads
  // that they have no projects while the answer is still open.
  return (
    <Center className="vostrel-desktop-workspace__no-project">
      <QueryStateView message="projectAccess.loadError.title" query={list.query} enabled={isOnline} />
      {list.projects?.length === 0 && (
        <EmptyState isHeading title={t('projects.empty.title')} description={t('projects.empty.description')}>
          <Button disabled={!isOnline} onClick={openRegistration}>
            {t('desktopWorkspace.newProject')}
          </Button>
        </EmptyState>
      )}
    </Center>
  );
}
