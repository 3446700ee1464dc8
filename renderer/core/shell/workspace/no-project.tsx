import { Button, Center, Stack } from '@mantine/core';
import { WorkspaceStateView } from '../../controls/workspace-state-view.tsx';
import { useTranslation } from '../../language/use-translation.ts';
import { useWorkspace } from '../place/use-workspace.ts';

/** Where there is no project to show: the list is loading or has failed, or there is none yet. */
export function NoProject() {
  const { t } = useTranslation();
  const { isOnline, list, openRegistration } = useWorkspace();
  const isEmpty = list.projects?.length === 0;
  return (
    <Center className="vostrel-desktop-workspace__no-project">
      <Stack align="center">
        <WorkspaceStateView
          loading={isOnline && !list.projects && !list.error}
          error={list.error}
          empty={isEmpty}
          retry={isOnline ? () => void list.refetch() : undefined}
        />
        {isEmpty && isOnline && (
          <Button onClick={openRegistration}>{t('desktopWorkspace.newProject')}</Button>
        )}
      </Stack>
    </Center>
  );
}
