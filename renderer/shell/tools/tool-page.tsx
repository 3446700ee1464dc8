import { Button } from '@mantine/core';
import { IconArrowLeft } from '@tabler/icons-react';
import { Activity, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { ScreenBoundary } from '../../core/controls/states/screen-boundary.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesktopShellTab } from '../place/shell-tab.ts';
import { useShell } from '../place/use-shell.ts';
import { DiagnosticsPage } from './diagnostics-page.tsx';
import { OfflineAlert } from './offline-alert.tsx';
import { OverviewPage } from './overview-page.tsx';
import { RunPanel } from './run-panel.tsx';
import './tools.css';

const InspectorPage = lazyScreen(
  async () => (await import('../../automation/inspector/inspector-page.tsx')).InspectorPage,
);
const AppDiscoveryPage = lazyScreen(
  async () => (await import('../../automation/discovery/app-discovery-page.tsx')).AppDiscoveryPage,
);
const ScenarioEditorHost = lazyScreen(
  async () => (await import('../../automation/scenarios/editor/scenario-editor-host.tsx')).ScenarioEditorHost,
);

const pages: Partial<Record<DesktopShellTab, ReactNode>> = {
  overview: <OverviewPage />,
  diagnostics: <DiagnosticsPage />,
};

/** The page of the current tool, below what all tools have in common. */
export function ToolPage() {
  const { t } = useTranslation();
  const { isOnline, state, runs, selectShellTab } = useShell();
  const { shellTab } = state;
  const page = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every tool and every request for a run begins at its top.
  useLayoutEffect(() => {
    page.current?.parentElement?.scrollTo({ top: 0 });
  }, [shellTab, runs.target, runs.selectedRun]);
  return (
    <div ref={page} className="vostrel-desktop-tool">
      {shellTab !== 'discovery' && (
        <Button
          className="vostrel-desktop-tool__back"
          variant="subtle"
          color="gray"
          size="xs"
          leftSection={<IconArrowLeft size={16} aria-hidden />}
          onClick={() => selectShellTab('workspace')}
        >
          {t('common.back')}
        </Button>
      )}
      {!isOnline && <OfflineAlert />}
      <ScreenBoundary key={shellTab}>{pages[shellTab]}</ScreenBoundary>
      <KeptTools />
    </div>
  );
}

/**
 * Tools that stay mounted behind others: a half-written scenario or app isn't lost, and runs and explorations are still
 * followed.
 */
function KeptTools() {
  const { state, moves } = useShell();
  const { shellTab, projectId } = state;
  const [opened, setOpened] = useState<DesktopShellTab[]>([]);
  if (!opened.includes(shellTab)) setOpened([...opened, shellTab]);
  const isInspecting = shellTab === 'inspector';
  const isRunning = shellTab === 'execution';
  const isExploring = shellTab === 'discovery';
  return (
    <>
      {opened.includes('editor') && (
        <Activity mode={shellTab === 'editor' ? 'visible' : 'hidden'}>
          <ScenarioEditor />
        </Activity>
      )}
      {opened.includes('inspector') && (
        <div hidden={!isInspecting}>
          <InspectorPage
            projectId={projectId}
            isActive={isInspecting}
            onUnsavedChange={(isToolDirty) => moves.report({ isToolDirty })}
          />
        </div>
      )}
      {opened.includes('execution') && (
        <div hidden={!isRunning}>
          <RunPanel isActive={isRunning} />
        </div>
      )}
      {opened.includes('discovery') && (
        <div hidden={!isExploring}>
          <Exploration isActive={isExploring} />
        </div>
      )}
    </>
  );
}

function Exploration({ isActive }: { isActive: boolean }) {
  const { state, moves } = useShell();
  const { projectId } = state;
  if (!projectId) return null;
  return (
    <AppDiscoveryPage
      key={projectId}
      projectId={projectId}
      isActive={isActive}
      onTransitionChange={(isInTransition) => moves.report({ isInTransition })}
    />
  );
}

function ScenarioEditor() {
  const { state, runs } = useShell();
  return (
    <ScenarioEditorHost
      projectId={state.projectId}
      asked={runs.scenario}
      onAnswered={() => runs.askForScenario(undefined)}
    />
  );
}
