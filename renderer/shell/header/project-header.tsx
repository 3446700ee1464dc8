/*
 * Shows the open project with its logo, editable title, settings and discovery button, or the
 * preview of a project being registered. Title edits are reported to the shell as `isTitleDirty`,
 * and the shell's `discardedTitles` comes back as a key that resets the title form.
 */
import { ActionIcon, Tooltip } from '@mantine/core';
import { IconAdjustmentsHorizontal } from '@tabler/icons-react';
import { useState } from 'react';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectRegistrationPreview } from '../../project/identity/project-registration-preview.tsx';
import { ProjectTitleForm } from '../../project/identity/project-title-form.tsx';
import { ShellProjectLogo } from '../../project/identity/shell-project-logo.tsx';
import { useShell } from '../place/use-shell.ts';
import { DiscoveryButton } from './discovery-button.tsx';
import './header.css';

/** Names the project that everything below belongs to. */
export function ProjectHeader() {
  const { isRegistering, state } = useShell();
  // A preview kept in the state counts only while the registration is in front; behind a tool, the
  // header names the current project again.
  const preview = isRegistering ? state.registrationPreview : null;
  // `inert` keeps clicks and focus out of the whole header during a transition, so no edit or tab
  // change starts from here in the middle of it.
  return (
    <header className="vostrel-desktop-shell__header" inert={state.isInTransition}>
      {preview && <ProjectRegistrationPreview preview={preview} />}
      {/* Stays mounted behind the preview, or a half-typed title would be lost. */}
      <div className="vostrel-desktop-shell__current" hidden={preview !== null}>
        <CurrentProject />
      </div>
    </header>
  );
}

function CurrentProject() {
  const { t } = useTranslation();
  const { state, moves, access, openDashboard, openTab } = useShell();
  const { projectId, discardedTitles, shellTab, view } = state;
  const [isEditing, setIsEditing] = useState(false);
  // Both must match, because `view.tab` keeps its value while a tool or the application's settings
  // are in front.
  const isInSettings = shellTab === 'workspace' && view.tab === 'settings';

  // Stands before the early return, as React needs the same hooks in the same order on every
  // render.
  useAnnouncement(access.project.data?.title);

  // Shows nothing while the window is about to choose a project by itself.
  if (!access.project.data) return null;
  // Another `projectId` remounts the logo and the form together. A step of `discardedTitles`, say
  // from 2 to 3, remounts only the form and so drops a half-typed title within the same project.
  return (
    <>
      <div className="vostrel-desktop-shell__project" key={projectId}>
        <ShellProjectLogo projectId={projectId} editing={isEditing} onOpenDashboard={openDashboard} />
        <UnsavedWorkScope onChange={(isTitleDirty) => moves.report({ isTitleDirty })}>
          <ProjectTitleForm key={discardedTitles} projectId={projectId} onEditingChange={setIsEditing} />
        </UnsavedWorkScope>
      </div>
      <Tooltip label={t('settings.title')}>
        <ActionIcon
          className="vostrel-desktop-shell__project-settings"
          variant={isInSettings ? 'light' : 'subtle'}
          color={isInSettings ? undefined : 'gray'}
          size={32}
          aria-label={t('settings.title')}
          aria-current={isInSettings ? 'page' : undefined}
          onClick={() => openTab('settings')}
        >
          <IconAdjustmentsHorizontal size={18} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <DiscoveryButton />
    </>
  );
}
