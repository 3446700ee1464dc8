import { Stack } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MobileAppsPanel } from '../mobile-apps/mobile-apps-panel.tsx';
import { useProjectApps } from '../mobile-apps/use-project-apps.ts';
import { InspectorCapturePanel } from './inspector-capture-panel.tsx';

type Props = {
  /** The project that the user comes from. */
  projectId: string;
  /** Behind other tools a half-typed app stays, but no device is held. */
  isActive: boolean;
  onUnsavedChange: (isUnsaved: boolean) => void;
};

/** Shows what the automation engine sees of an app on a device. */
export function InspectorPage({ isActive, ...props }: Props) {
  const { t } = useTranslation();
  const [projectId, setProjectId] = useState(props.projectId);
  const [inspectedId, setInspectedId] = useState<string>();
  const projectApps = useProjectApps(projectId);
  const { access, apps } = projectApps;
  const inspected = access.canWrite ? apps.data?.find(({ id }) => id === inspectedId) : undefined;
  const capturePanel = useRef<HTMLDivElement>(null);
  // In a narrow window the panel is below the form.
  useEffect(() => {
    if (inspected?.id) capturePanel.current?.scrollIntoView({ block: 'nearest' });
  }, [inspected?.id]);
  return (
    <Stack>
      <PageHeading
        title={t('desktopMobileApps.inspectorTitle')}
        description={t('desktopMobileApps.inspectorDescription')}
      />
      <div className="vostrel-desktop-inspector__page">
        <MobileAppsPanel
          projectId={projectId}
          enteredFrom={props.projectId}
          onProjectChange={setProjectId}
          projectApps={projectApps}
          inspectedId={inspected?.id}
          onInspect={(app) => setInspectedId(app?.id)}
          onUnsavedChange={props.onUnsavedChange}
        />
        <div ref={capturePanel}>
          {isActive && (
            <InspectorCapturePanel
              // A capture of another app, or from before a change of the app, is no longer valid.
              key={JSON.stringify([inspected?.id, inspected?.updatedAt])}
              app={inspected ?? null}
            />
          )}
        </div>
      </div>
    </Stack>
  );
}
