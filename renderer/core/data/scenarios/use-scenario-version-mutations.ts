import { useMutation, useQueryClient } from '@tanstack/react-query';
import type { InspectorSaveRequest } from '../../../../shared/contracts/devices/inspector.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { mobileAutomationApi, type ScenarioSave } from '../mobile-runs/mobile-automation-api.ts';

/** The elements that were picked on a device are found there once more before the scenario is stored. */
type VersionSave = ScenarioSave & { targets?: InspectorSaveRequest['targets'] };

/** Saves scenarios, and tries single steps of saved ones. Callers show what fails. */
export function useScenarioVersionMutations(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  // A slow reading must not hold up the user, who goes on with what was saved.
  const onSuccess = () => void invalidate(client, automationQueryKeys.root(scope, projectId));

  const save = useMutation({
    mutationFn: ({ targets, ...scenario }: VersionSave) =>
      targets?.length
        ? mobileAutomationApi.saveInspectorVersion({ ...scenario, targets })
        : mobileAutomationApi.saveVersion(scenario),
    onSuccess,
  });
  const trial = useMutation({ mutationFn: mobileAutomationApi.trial, onSuccess });
  return { save, trial };
}
