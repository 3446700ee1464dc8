import { Button, Text } from '@mantine/core';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MemberInvitationPanel } from '../../project/invitations/member-invitation-panel.tsx';
import type { DesktopSettingsProps } from './desktop-settings-props.ts';

export function AccountSettings({
  projectId,
  userSession: { userId, name, email },
  serverUrl,
  isOnline,
  onLogout,
}: DesktopSettingsProps) {
  const { t } = useTranslation();
  return (
    <>
      <SettingsSection
        title={t('desktopSettings.account')}
        description={t('desktopSettings.accountDescription')}
      >
        <div className="vostrel-desktop-settings__row">
          <div>
            <Text fw={500}>{name || email}</Text>
            <Text size="sm" c="dimmed">
              {email}
            </Text>
          </div>
          <Button variant="default" size="xs" onClick={onLogout}>
            {t('desktopSettings.logout')}
          </Button>
        </div>
        <Text size="sm" c="dimmed">
          {t('desktopSettings.server')}: {serverUrl}
        </Text>
      </SettingsSection>
      <MemberInvitationPanel
        key={`${serverUrl} ${userId} ${projectId}`}
        projectId={projectId}
        enabled={isOnline}
      />
    </>
  );
}
