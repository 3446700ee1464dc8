import { useMutation, useQueryClient } from '@tanstack/react-query';
import type { InspectorSaveRequest } from '../../../../shared/contracts/devices/inspector.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { mobileAutomationApi, type ScenarioSave } from '../mobile-runs/mobile-automation-api.ts';
import type { ScenarioVersion } from '../mobile-runs/mobile-run-records.ts';
import { scenarioVersionsKey } from '../mobile-runs/use-automation-runs.ts';
import { isSameValue } from '../writes/same-value.ts';
import { storeOnce } from '../writes/store-once.ts';

/** The elements that were picked on a device are found there once more before the scenario is stored. */
type VersionSave = ScenarioSave & { targets?: InspectorSaveRequest['targets'] };

/** Saves scenarios, and tries single steps of saved ones. Callers show what fails. */
export function useScenarioVersionMutations(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  // A slow reading must not hold up the user, who goes on with what was saved.
  const onSuccess = () => void invalidate(client, automationQueryKeys.root(scope, projectId));

  const knownVersions = (testCaseId: string) =>
    client.getQueryData<ScenarioVersion[]>(scenarioVersionsKey(scope, projectId, testCaseId)) ?? [];

  const save = useMutation({
    mutationFn: ({ targets, ...scenario }: VersionSave) =>
      storeOnce(client, {
        name: ['scenario', scenario],
        known: knownVersions(scenario.testCaseId),
        find: (known) => findNewVersion(scenario, known),
        send: () =>
          targets?.length
            ? mobileAutomationApi.saveInspectorVersion({ ...scenario, targets })
            : mobileAutomationApi.saveVersion(scenario),
      }),
    onSuccess,
  });
  const trial = useMutation({ mutationFn: mobileAutomationApi.trial, onSuccess });
  return { save, trial };
}

async function findNewVersion({ projectId, testCaseId, definition }: ScenarioSave, known: ScenarioVersion[]) {
  const versions = await mobileAutomationApi.versions(projectId, testCaseId);
  return versions.find(
    (version) =>
      !known.some(({ id }) => id === version.id) &&
      isSameValue(version.definition, definition) &&
      // One that was written for an older test case can't be run.
      version.runEligibility?.reason !== 'SOURCE_CHANGED',
  );
}
