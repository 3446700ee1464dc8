import { Button } from '@mantine/core';
import { IconCompass } from '@tabler/icons-react';
import { useState } from 'react';
import { ProjectRegistrationPreview } from '../../../project/identity/project-registration-preview.tsx';
import { ProjectTitleForm } from '../../../project/identity/project-title-form.tsx';
import { ShellProjectLogo } from '../../../project/identity/shell-project-logo.tsx';
import { useTranslation } from '../../language/use-translation.ts';
import { useWorkspace } from '../place/use-workspace.ts';
import './header.css';

/** Names the project that everything below belongs to. */
export function ProjectHeader() {
  const { isRegistering, state } = useWorkspace();
  return (
    <header className="vostrel-desktop-shell__header">
      {isRegistering && state.registrationPreview ? (
        <ProjectRegistrationPreview preview={state.registrationPreview} />
      ) : (
        <CurrentProject />
      )}
    </header>
  );
}

function CurrentProject() {
  const { t } = useTranslation();
  const { scope, isOnline, state, moves, openDashboard, selectShellTab } = useWorkspace();
  const { projectId, discardedTitles } = state;
  const [isEditing, setIsEditing] = useState(false);
  const isExploring = state.shellTab === 'discovery';
  const identity = { scope, projectId, enabled: isOnline };

  return (
    <>
      <div className="vostrel-desktop-shell__project" key={projectId}>
        <ShellProjectLogo {...identity} editing={isEditing} onOpenDashboard={openDashboard} />
        <ProjectTitleForm
          {...identity}
          key={discardedTitles}
          onEditingChange={setIsEditing}
          onDirtyChange={(isTitleDirty) => moves.report({ isTitleDirty })}
        />
      </div>
      {projectId && (
        <Button
          className="vostrel-desktop-shell__discovery"
          variant={isExploring ? 'filled' : 'default'}
          leftSection={<IconCompass size={18} aria-hidden />}
          aria-current={isExploring ? 'page' : undefined}
          onClick={() => selectShellTab('discovery')}
        >
          {t('appDiscovery.ui.title')}
        </Button>
      )}
    </>
  );
}
