/*
 * Puts up to two panels below the scenario editor, fed from the editor's state. The validation
 * panel needs a stored version with protocol 2, and the generation panel needs a test case and an
 * app. What the generation panel reports goes back to the editor through its actions.
 */
import { memo } from 'react';
import { useScenarioVersions } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { ScenarioGenerationPanel } from '../generation/scenario-generation-panel.tsx';
import { VersionValidationPanel } from '../validation/version-validation-panel.tsx';
import type { ScenarioEditorState } from './use-scenario-editor.ts';

/**
 * Skips drawing while its props stay the same, which requires that the app record and the editor's
 * callbacks keep their identity between renders.
 */
const GenerationPanel = memo(ScenarioGenerationPanel);

/** The panels below the editor: one selects the version for repeated runs, the other has a scenario written by AI. */
export function AuthoringPanels({ editor }: { editor: ScenarioEditorState }) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  const { work, place, trial, targetId, actions, isBusy } = editor;
  const { projectId, testCaseId } = work.draft;
  const versions = useScenarioVersions(projectId, testCaseId, isOnline);
  // Undefined while the versions load or when none has the draft's version id; the validation
  // panel is then left out.
  const version = versions.data?.find(({ id }) => id === work.versionId);
  const { app } = place;
  const agent = trial.agent.data;
  // The keys make a panel start afresh when its subject changes. An app with a new `updatedAt` is
  // enough to reset the generation panel, and another user, project or version resets the
  // validation panel.
  return (
    <>
      {version?.definition.protocolVersion === 2 && (
        <VersionValidationPanel
          key={JSON.stringify([scope.userId, projectId, version.id])}
          projectId={projectId}
          versionId={version.id}
          enabled={place.isReady}
        />
      )}
      {testCaseId && app && (
        <GenerationPanel
          key={JSON.stringify([projectId, testCaseId, app.id, app.updatedAt])}
          projectId={projectId}
          testCaseId={testCaseId}
          app={app}
          enabled={place.isReady}
          isReadOnly={place.access.rights?.canAuthor === false}
          refusal={
            isBusy
              ? 'scenarioGeneration.busyNotice'
              : targetId
                ? 'scenarioGeneration.linkingNotice'
                : undefined
          }
          agentReady={agent?.status === 'registered' && agent.projectIds.includes(projectId)}
          onBusyChange={actions.setIsGenerating}
          onAccepted={actions.takeAcceptedVersion}
        />
      )}
    </>
  );
}
