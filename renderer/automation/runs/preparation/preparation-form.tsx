/*
 * Lays out what a run is made of, from the project down to the purpose, with the queue button at
 * the end. The form holds no choice itself: values come from the preparation, and each change
 * leaves through onChange with the name of its field. The lists for test case, app and version are
 * passed on only once their read has data. For a runner's record, project, test case, device and
 * purpose are locked, and a select for the record is added.
 */
import { Group, Select, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { RefusableButton } from '../../../core/controls/refusable-button.tsx';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { ProjectChoice } from '../../choices/project-choice.tsx';
import { platformNameOf } from '../../devices/platform-names.ts';
import { type RunnerTarget, RunnerTargetSelect } from '../../runner-batch/runner-target-select.tsx';
import { startModeWords } from '../../words/code-words.ts';
import { executionFieldClasses } from '../execution-classes.ts';
import type { RunPanelProps } from '../run-panel-props.ts';
import type { Order } from '../use-tracked-actions.ts';
import { DeviceChoice } from './device-choice.tsx';
import { PreparationNotices } from './preparation-notices.tsx';
import { PreparationSelect } from './preparation-select.tsx';
import type { RunChoice } from './run-choice.ts';
import { isRunnable } from './run-offers.ts';
import type { RunPreparation } from './use-run-preparation.ts';
import { VersionRefusal } from './version-refusal.tsx';

type Props = Pick<RunPanelProps, 'onOpenScenario'> & {
  preparation: RunPreparation;
  /** The run was asked for by a test case, and its result is meant for a runner's record. */
  isForRunner: boolean;
  /**
   * Field ties the value's type to the field's name, so a wrong pair doesn't compile.
   */
  onChange: <Field extends keyof RunChoice>(field: Field, value: RunChoice[Field]) => void;
  /**
   * Undefined means that the record is still to be chosen, which refuseRun turns down; null, by
   * contrast, tells it that no record is wanted.
   */
  onTargetChange: (target: RunnerTarget | undefined) => void;
  /** Why nothing can be queued now. */
  refusal: MessageKey | undefined;
  /**
   * Any order under way locks the fields, but only 'queue' makes the queue button show that it is
   * loading.
   */
  submitted: Order | undefined;
  onQueue: () => void;
};

/** Chooses what runs, and where. */
export function PreparationForm({ preparation, isForRunner, ...props }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  // The purpose is read from the preparation, not from the choice, although its select reports
  // changes like any other field. Every value of that select except VALIDATION is passed on as
  // REGRESSION.
  const { choice, purpose, offers, app, reads, runs } = preparation;
  const { submitted, onChange } = props;
  const isSubmitting = submitted !== undefined;
  // Nothing can be changed while an order is being submitted, so the form goes on showing the
  // choice that the order was given for. Offline, the fields are locked as well.
  const canChoose = isOnline && !isSubmitting;
  // These reads share one loading state, one failure and one retry. refuseRun turns a run down
  // while any of them is in error, so a further read that it comes to need belongs here too, or
  // the user could not repeat it from this form.
  const needed = [reads.snapshot, reads.apps, runs.versions, runs.devices, reads.agent];
  const failure = useStandingFailure(...needed);
  const readAgain = () => {
    // Only the reads that failed are repeated; the lists that did arrive stay untouched. The retry
    // is offered only while online.
    for (const reading of needed) if (reading.isError) void reading.refetch();
  };
  return (
    <section className="vostrel-desktop-exec__form">
      <ProjectChoice
        block="vostrel-desktop-exec"
        value={choice.projectId}
        chosen={reads.project.data}
        onChange={(id) => onChange('projectId', id)}
        canSearch={canChoose}
        canChoose={canChoose && !isForRunner}
      />
      <PreparationSelect
        name="test-case"
        label={t('desktopRun.testCase')}
        data={reads.snapshot.data && offers.testCases.map(({ id, title }) => ({ value: id, label: title }))}
        value={choice.testCaseId}
        onChange={(id) => onChange('testCaseId', id)}
        disabled={!canChoose || isForRunner}
      />
      <PreparationSelect
        name="app"
        label={t('desktopRun.app')}
        data={
          reads.apps.data &&
          offers.apps.map(({ id, name, platform, appIdentifier }) => ({
            value: id,
            label: `${name} (${platformNameOf(platform)}, ${appIdentifier})`,
          }))
        }
        value={choice.appId}
        onChange={(id) => onChange('appId', id)}
        disabled={!canChoose}
      />
      <PreparationSelect
        name="version"
        label={t('desktopRun.version')}
        data={
          runs.versions.data &&
          offers.versions.map((version) => {
            // The start mode may be missing. Version 3 without one is labelled "v3 · " plus the
            // setup words; with one, its words follow "v3" in brackets.
            const { startMode } = version.definition;
            const start = startMode ? ` (${t(startModeWords[startMode])})` : '';
            // Versions that can't run stay in the list and can be chosen; the label says that
            // setup is required, and refuseRun keeps them from being started.
            const setup = t(isRunnable(version) ? 'desktopRun.setupReady' : 'desktopRun.setupRequired');
            return { value: version.id, label: `v${version.versionNumber}${start} · ${setup}` };
          })
        }
        value={choice.versionId}
        onChange={(id) => onChange('versionId', id)}
        disabled={!canChoose}
      />
      <VersionRefusal preparation={preparation} onOpenScenario={props.onOpenScenario} />
      <DeviceChoice
        preparation={preparation}
        onChange={(id) => onChange('deviceId', id)}
        disabled={!canChoose || !app || isForRunner}
      />
      {isForRunner && (
        <RunnerTargetSelect
          key={JSON.stringify([choice.projectId, choice.testCaseId, app?.platform])}
          projectId={choice.projectId}
          testCaseId={choice.testCaseId}
          platform={app?.platform}
          enabled={isOnline && app !== undefined}
          disabled={isSubmitting}
          onChange={props.onTargetChange}
        />
      )}
      <div>
        <Select
          classNames={executionFieldClasses('purpose')}
          label={t('scenarioValidation.purpose')}
          data={[
            { value: 'VALIDATION', label: t('scenarioValidation.validation') },
            { value: 'REGRESSION', label: t('scenarioValidation.regression') },
          ]}
          value={purpose}
          onChange={(value) => onChange('purpose', value === 'VALIDATION' ? value : 'REGRESSION')}
          allowDeselect={false}
          disabled={!canChoose || isForRunner}
        />
        <Text size="xs" c="dimmed" mt={4}>
          {t(`scenarioValidation.${purpose === 'VALIDATION' ? 'validationNotice' : 'regressionNotice'}`)}
        </Text>
      </div>
      <PreparationNotices preparation={preparation} />
      <Group gap="sm">
        <RefusableButton
          className="vostrel-desktop-exec__queue"
          refusal={props.refusal && t(props.refusal)}
          loading={submitted === 'queue'}
          onClick={props.onQueue}
        >
          {t('desktopRun.queue')}
        </RefusableButton>
        <WorkspaceStateView
          loading={needed.some(isFirstLoading)}
          error={failure}
          retry={isOnline ? readAgain : undefined}
          centered={false}
        />
      </Group>
    </section>
  );
}
