import { Button, Text } from '@mantine/core';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useSignedIn } from '../../core/session/use-signed-in.ts';
import { MemberInvitationPanel } from '../../project/invitations/member-invitation-panel.tsx';

type Props = { projectId: string; onLogout: () => void };

export function AccountSettings({ projectId, onLogout }: Props) {
  const { session, state } = useSignedIn();
  const { t } = useTranslation();
  return (
    <>
      <SettingsSection
        title={t('desktopSettings.account')}
        description={t('desktopSettings.accountDescription')}
      >
        <div className="vostrel-desktop-settings__row">
          <div>
            <Text fw={500}>{session.name || session.email}</Text>
            <Text size="sm" c="dimmed">
              {session.email}
            </Text>
          </div>
          <Button variant="default" size="xs" onClick={onLogout}>
            {t('desktopSettings.logout')}
          </Button>
        </div>
        <Text size="sm" c="dimmed">
          {t('desktopSettings.server')}: {state.serverUrl}
        </Text>
      </SettingsSection>
      <MemberInvitationPanel key={projectId} projectId={projectId} />
    </>
  );
}
