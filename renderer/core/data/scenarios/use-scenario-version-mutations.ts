import { useMutation, useQueryClient } from '@tanstack/react-query';
import type { InspectorSaveRequest } from '../../../../shared/contracts/devices/inspector.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { mobileAutomationApi, type ScenarioSave } from '../mobile-runs/mobile-automation-api.ts';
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

  const save = useMutation({
    mutationFn: ({ targets, ...scenario }: VersionSave) =>
      storeOnce(client, {
        name: ['scenario', scenario],
        known: scenario,
        find: findStored,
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

async function findStored({ projectId, testCaseId, definition }: ScenarioSave) {
  const versions = await mobileAutomationApi.versions(projectId, testCaseId);
  const newest = versions.toSorted((one, other) => other.versionNumber - one.versionNumber)[0];
  // One that was written for an older test case can't be run.
  const isCurrent = newest?.runEligibility?.reason !== 'SOURCE_CHANGED';
  return isCurrent && isSameValue(newest?.definition, definition) ? newest : undefined;
}
