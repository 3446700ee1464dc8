/*
 * Reads the saved versions of one test case, lets the user pick one and hands the picked record to
 * the editor on a separate press of the load button. Picking only reports an id through
 * actions.chooseVersion; the id comes back as versionId and is looked up in the list that was
 * read. The record found there drives the load button, the eligibility reason and the hash.
 */
import { Button, Text } from '@mantine/core';
import { memo } from 'react';
import { QueryStateView } from '../../../core/controls/states/query-state-view.tsx';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { useScenarioVersions } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { ChoiceSelect } from '../../choices/choice-select.tsx';
import { platformNameOf } from '../../devices/platform-names.ts';
import { element } from './steps/editor-classes.ts';
import type { EditorActions } from './use-scenario-editor.ts';

type Props = {
  projectId: string;
  /**
   * An empty id stands for no test case: the select is disabled, and the notice for an empty list
   * is held back.
   */
  testCaseId: string;
  versionId: string;
  isBusy: boolean;
  /**
   * memo compares this by identity, so the parent has to pass the same object between renders for
   * a render to be skipped.
   */
  actions: EditorActions;
};

/** Offers the saved versions of the test case. */
export const VersionChoice = memo(function VersionChoice({ isBusy, actions, ...ids }: Props) {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  const { projectId, testCaseId, versionId } = ids;
  const versions = useScenarioVersions(projectId, testCaseId, isOnline);
  // Undefined while the list is loading or when versionId isn't in it, which keeps the load button
  // disabled. Loading passes this whole record, not its id, so no further read is needed here.
  const chosen = versions.data?.find(({ id }) => id === versionId);
  return (
    <section className={element('versions')}>
      <div className={element('version-choice')}>
        <ChoiceSelect
          element={element('version')}
          label={t('desktopScenario.versions')}
          data={versions.data?.map(
            ({ id, versionNumber, definition: { platform, appId }, runEligibility }) => ({
              value: id,
              label: `v${versionNumber} (${platformNameOf(platform)}, ${appId}) · ${t(runEligibility?.canRun ? 'desktopRun.setupReady' : 'desktopRun.setupRequired')}`,
            }),
          )}
          value={versionId}
          onChange={actions.chooseVersion}
          disabled={isBusy || !isOnline || !testCaseId}
        />
        <Button
          variant="default"
          disabled={isBusy || !chosen}
          onClick={() => chosen && actions.loadScenarioVersion(chosen)}
        >
          {t('desktopScenario.load')}
        </Button>
        {chosen?.runEligibility?.reason && (
          <Text size="sm" c="red">
            {t(`desktopRun.eligibility.${chosen.runEligibility.reason}`)}
          </Text>
        )}
        {chosen && (
          <Text size="xs" c="dimmed" className={element('version-hash')}>
            SHA-256: {chosen.definitionHash}
          </Text>
        )}
        <QueryStateView query={versions} enabled={isOnline} centered={false} />
        <WorkspaceStateView
          empty={testCaseId !== '' && versions.data?.length === 0 && !versions.error}
          centered={false}
        />
      </div>
      <Text size="xs" c="dimmed">
        {t('desktopScenario.savedUnverified')}
      </Text>
    </section>
  );
});
