import { Alert } from '@mantine/core';
import { useTranslation } from '../../language/use-translation.ts';
import { useWorkspace } from '../place/use-workspace.ts';
import './desktop-workspace.css';
import { RegistrationPanel } from './registration-panel.tsx';
import { WorkspaceTabs } from './workspace-tabs.tsx';

/** The window's main area: the tabs of a project, the settings and the tools, or the registration of a project. */
export function DesktopWorkspace() {
  const { t } = useTranslation();
  const { isOnline, state, isRegistering } = useWorkspace();
  return (
    <main className="vostrel-desktop-workspace__root">
      {state.form?.kind === 'registration' && <RegistrationPanel />}
      <div className="vostrel-desktop-workspace__content" hidden={isRegistering}>
        {!isOnline && (
          <Alert className="vostrel-desktop-workspace__offline" color="yellow">
            {t('desktopWorkspace.offline')}
          </Alert>
        )}
        <WorkspaceTabs />
      </div>
    </main>
  );
}
