/*
 * Lets the user pick a project, see its registered mobile apps, and register or edit one in a form
 * below the list. The outer component sets up the scope for unsaved work, which the inner one then
 * reads through useLeaveForms and useIsUnsaved. Apps and rights come in from the parent, while the
 * edited app's id, the last saved name and the saving flag are kept here. Choosing another project
 * or another app to edit goes through leaveForm, so typed input isn't dropped without it having a
 * say.
 */
import { Alert, Button, Stack, Text, Title } from '@mantine/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { usePassedFocus } from '../../core/controls/focus/use-passed-focus.ts';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';
import { UnsavedWorkScope, useIsUnsaved, useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptPlace } from '../../core/session/kept-work.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { ProjectChoice } from '../choices/project-choice.tsx';
import { MobileAppForm } from './mobile-app-form.tsx';
import { MobileAppList } from './mobile-app-list.tsx';
import type { ProjectApps } from './use-project-apps.ts';

type Props = {
  projectId: string;
  /** The project that the user comes from. */
  enteredFrom: string;
  onProjectChange: (projectId: string) => void;
  /** Read by the parent, which uses the chosen app too. */
  projectApps: ProjectApps;
  inspectedId: string | undefined;
  /**
   * Gets null as soon as an edit starts, so that the parent can let go of the inspected app.
   */
  onInspect: (app: MobileApp | null) => void;
  className?: string;
  onUnsavedChange?: (isUnsaved: boolean) => void;
};

/** The apps that a project's mobile tests run on, and the way to register and change them. */
export function MobileAppsPanel(props: Props) {
  return (
    <UnsavedWorkScope onChange={props.onUnsavedChange}>
      <Panel {...props} />
    </UnsavedWorkScope>
  );
}

function Panel({ projectId, enteredFrom, projectApps, onInspect, ...props }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { access, apps } = projectApps;
  const [editedId, setEditedId] = useKeptPlace<string | undefined>('edited mobile app', undefined);
  const [savedName, setSavedName] = useState<string>();
  const [isSaving, setIsSaving] = useState(false);
  // The kept id can name an app that the list doesn't hold. This is null then, and the form gets
  // no initial app.
  const edited = apps.data?.find(({ id }) => id === editedId) ?? null;
  const isLocked = isSaving || !access.canWrite;
  // Once it is there, neither a reading that fails nor the end of a right takes the form away from whoever types.
  const [formProjectId, setFormProjectId] = useState<string>();
  // Setting state while rendering makes React render again at once, and the comparison stops the
  // repetition. After a switch from p1 to p2 the value stays p1, which hides the form until p2's
  // apps are there and may be written.
  if (access.canWrite && apps.data && formProjectId !== projectId) setFormProjectId(projectId);

  const form = useRef<HTMLDivElement>(null);
  // The optional calls make this do nothing while the form or its input isn't rendered.
  usePassedFocus(editedId, () => form.current?.querySelector('input')?.focus());

  // Null turns the form back to registering a new app. The changes sit inside the callback because
  // leaveForm decides whether they happen.
  const edit = (app: MobileApp | null) =>
    leaveForm(() => {
      setEditedId(app?.id);
      setSavedName(undefined);
      if (app) onInspect(null);
    });

  // The edited id belongs to the former project, so it goes first. Unsaved input isn't checked
  // here: a caller has to do that, as leaveForm does for the choice field and isUnsaved for
  // follow.
  const chooseProject = (id: string) => {
    setEditedId(undefined);
    setSavedName(undefined);
    props.onProjectChange(id);
  };
  const isUnsaved = useIsUnsaved();
  // An effect event reads the latest projectId without being a dependency of the effect. If the
  // user enters from p1 and picks p2 here, the effect doesn't run again, so p2 stays chosen until
  // enteredFrom itself changes.
  const follow = useEffectEvent((id: string) => {
    if (id !== projectId && !isUnsaved()) chooseProject(id);
  });
  useEffect(() => follow(enteredFrom), [enteredFrom]);

  return (
    <Stack className={props.className}>
      <Title order={3} size="h4">
        {t('desktopMobileApps.title')}
      </Title>
      <ProjectChoice
        block="vostrel-desktop-mobile-apps"
        value={projectId}
        chosen={access.project.data}
        onChange={(id) => leaveForm(() => chooseProject(id))}
        canSearch={isOnline && !isSaving}
        canChoose={isOnline && !isSaving}
      />
      {projectId && (
        <>
          <WorkspaceStateView {...access.readState} centered={false} />
          {access.rights?.canWrite === false && <Text size="sm">{t('desktopMobileApps.readOnly')}</Text>}
          <QueryStateView query={apps} enabled={isOnline} centered={false} />
          {apps.data?.length === 0 && <Text size="sm">{t('desktopMobileApps.empty')}</Text>}
          {apps.data && apps.data.length > 0 && (
            <MobileAppList
              apps={apps.data}
              inspectedId={props.inspectedId}
              actions={access.rights?.canWrite ? { onInspect, onEdit: edit } : undefined}
              disabled={isLocked}
            />
          )}
          {savedName && (
            <Alert color="green" role="alert">
              {t('desktopMobileApps.saved', { name: savedName })}
            </Alert>
          )}
          {projectId === formProjectId && (
            <>
              {edited && (
                <Button variant="default" size="xs" disabled={isSaving} onClick={() => edit(null)}>
                  {t('desktopMobileApps.new')}
                </Button>
              )}
              <div ref={form}>
                <MobileAppForm
                  key={JSON.stringify([projectId, editedId])}
                  projectId={projectId}
                  initial={edited}
                  disabled={!access.canWrite}
                  onSaving={setIsSaving}
                  onSaved={(name) => {
                    // After an edit this changes the form's key, which mounts a fresh form for a
                    // new app. After a registration the id was undefined already, so the key stays
                    // and the form isn't remounted by this.
                    setEditedId(undefined);
                    setSavedName(name);
                  }}
                  onChanged={() => setSavedName(undefined)}
                />
              </div>
            </>
          )}
        </>
      )}
    </Stack>
  );
}
