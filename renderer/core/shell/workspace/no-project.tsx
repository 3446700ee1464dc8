import { Button, Center, Stack, Text, Title } from '@mantine/core';
import { WorkspaceStateView } from '../../controls/workspace-state-view.tsx';
import { useTranslation } from '../../language/use-translation.ts';
import { useWorkspace } from '../place/use-workspace.ts';

/** Where there is no project to show: the list is loading or has failed, or there is none yet. */
export function NoProject() {
  const { t } = useTranslation();
  const { isOnline, list, openRegistration } = useWorkspace();
  return (
    <Center className="vostrel-desktop-workspace__no-project">
      <Stack align="center">
        <WorkspaceStateView
          loading={isOnline && !list.projects && !list.error}
          error={list.error}
          retry={isOnline ? () => void list.refetch() : undefined}
        />
        {list.projects?.length === 0 && (
          <>
            <div>
              <Title order={2} size="h4" ta="center">
                {t('projects.empty.title')}
              </Title>
              <Text c="dimmed" ta="center" mt={4}>
                {t('projects.empty.description')}
              </Text>
            </div>
            <Button disabled={!isOnline} onClick={openRegistration}>
              {t('desktopWorkspace.newProject')}
            </Button>
          </>
        )}
      </Stack>
    </Center>
  );
}
