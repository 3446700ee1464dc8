import { Alert, Button, Group, Stack, Text } from '@mantine/core';
import type { DesktopSession } from '../../../shared/contracts/desktop-session.ts';
import { useTranslation } from '../language/use-translation.ts';
import type { SessionKeeper, SessionState } from '../session/session-keeper.ts';

type Props = { session: DesktopSession; state: SessionState; keeper: SessionKeeper };

/** The window of whoever is signed in. */
export function DesktopFrame({ session, state, keeper }: Props) {
  const { t } = useTranslation();
  return (
    <Stack p="lg">
      <Group component="header" justify="space-between">
        <div>
          <Text fw={700}>{session.name}</Text>
          <Text size="sm" c="dimmed">
            {session.email}
          </Text>
        </div>
        <Button variant="default" onClick={keeper.signOutDesktop}>
          {t('desktopSettings.logout')}
        </Button>
      </Group>
      {state.feedback && (
        <Alert className="vostrel-desktop-auth__feedback" color="red">
          {t(`desktopAgent.${state.feedback}`)}
        </Alert>
      )}
    </Stack>
  );
}
