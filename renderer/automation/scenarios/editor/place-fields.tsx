/*
 * Draws the four fields that say where a scenario belongs and how its app starts. The chosen
 * values come in as props, and `useScenarioPlace` reads the records to choose from. A change isn't
 * kept here but goes to the editor's actions, and comes back as new props. Loading, failure and
 * retry of the reads are shown once for all fields, below them.
 */
import { Select, Text } from '@mantine/core';
import { memo } from 'react';
import { StartMode } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { storedTestCases } from '../../../core/data/test-cases/test-case-patch.ts';
import { selectClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { ChoiceSelect } from '../../choices/choice-select.tsx';
import { ProjectChoice } from '../../choices/project-choice.tsx';
import { platformNameOf } from '../../devices/platform-names.ts';
import { startModeWords } from '../../words/code-words.ts';
import { block, element } from './steps/editor-classes.ts';
import type { EditorActions } from './use-scenario-editor.ts';
import { useScenarioPlace } from './use-scenario-place.ts';

/**
 * The component is memoized, so these are compared one by one: it is drawn again for its parent
 * only if one of them changes.
 */
type Props = {
  projectId: string;
  testCaseId: string;
  appId: string;
  /**
   * Its options are fixed by the `StartMode` schema and need no read, so this field can also be
   * changed offline and without a project.
   */
  startMode: StartMode;
  /** The draft belongs to one build of its app, so that app and start mode can't be changed. */
  isBound: boolean;
  /**
   * Locks all four fields, while being offline locks only the three whose options are read.
   */
  isBusy: boolean;
  /**
   * Must keep its identity between the editor's renders; a new object each time would defeat the
   * memo.
   */
  actions: EditorActions;
};

/**
 * Chooses the project, test case and app of the scenario. It reads its own data, so that typing in a step doesn't
 * redraw it.
 */
export const PlaceFields = memo(function PlaceFields({ isBusy, actions, ...chosen }: Props) {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  const { projectId, testCaseId, appId, startMode, isBound } = chosen;
  const { access, snapshot, testCase, apps } = useScenarioPlace(chosen);
  // The reads that the fields depend on. They are treated as one: the first load of any of them
  // shows as loading, and a retry goes through the same list.
  const needed = [access.project, snapshot, apps, testCase];
  const failure = useStandingFailure(...needed);
  // Test case and app also wait for a project, since both are read by project. The app is locked
  // further while the draft is bound to a build.
  const isOff = isBusy || !isOnline;
  // Reads only what has failed again and leaves the rest as it is. The promises aren't awaited,
  // because each outcome shows up in the read itself. Offline, this isn't offered at all.
  const readAgain = () => {
    for (const read of needed) if (read.isError) void read.refetch();
  };
  // Until their data arrives, the test case and app fields get undefined instead of an empty list,
  // so `ChoiceSelect` can tell "not read yet" from "nothing there". The start mode can't be
  // deselected, and its handler passes on no null.
  return (
    <section className={element('place')}>
      <div className={element('place-fields')}>
        <ProjectChoice
          block={block}
          value={projectId}
          chosen={access.project.data}
          onChange={actions.chooseProject}
          canSearch={!isOff}
          canChoose={!isOff}
        />
        <ChoiceSelect
          element={element('test-case')}
          label={t('desktopRun.testCase')}
          data={
            snapshot.data &&
            storedTestCases(snapshot.data.testCases).map(({ id, title }) => ({ value: id, label: title }))
          }
          value={testCaseId}
          onChange={actions.chooseTestCase}
          disabled={isOff || !projectId}
          withAsterisk
        />
        <ChoiceSelect
          element={element('app')}
          label={t('desktopRun.app')}
          data={apps.data?.map(({ id, name, platform, appIdentifier }) => ({
            value: id,
            label: `${name} (${platformNameOf(platform)}, ${appIdentifier})`,
          }))}
          value={appId}
          onChange={actions.chooseApp}
          disabled={isOff || !projectId || isBound}
          withAsterisk
        />
        <Select
          classNames={selectClasses(element('start-mode'))}
          label={t('desktopScenario.startMode')}
          data={StartMode.options.map((mode) => ({ value: mode, label: t(startModeWords[mode]) }))}
          value={startMode}
          onChange={(value) => value && actions.chooseStartMode(value)}
          allowDeselect={false}
          disabled={isBusy || isBound}
        />
      </div>
      <Text size="xs" c="dimmed">
        {t('desktopScenario.switchNotice')}
      </Text>
      <WorkspaceStateView
        loading={needed.some(isFirstLoading)}
        error={failure}
        retry={isOnline ? readAgain : undefined}
        centered={false}
      />
    </section>
  );
});
