/*
 * Offers a project's runs in a select whose entries bring little more than an id and a status. The
 * details of the chosen run are read here to label it with title and time, while the other labels
 * show only the state. In the open list each option is drawn by RunOption, which reads its own
 * details once it is visible.
 */
import { SteadySelect } from '../../../core/controls/steady-select.tsx';
import type { MobileRunEntry } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { readSnapshot } from '../../../core/data/mobile-runs/test-case-snapshot.ts';
import { useRunDetails } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { outcomeKey } from '../../words/code-words.ts';
import { executionFieldClasses } from '../execution-classes.ts';
import { RunOption } from './run-option.tsx';

type Props = {
  projectId: string;
  /** The newest first; missing until they are read. */
  runs: MobileRunEntry[] | undefined;
  value: string;
  /**
   * Gets an empty string when the choice is cleared.
   */
  onChange: (runId: string) => void;
  disabled: boolean;
};

/** Chooses one of the runs that the service still lists. */
export function RunHistory({ projectId, runs, value, onChange, disabled }: Props) {
  const { t, language } = useTranslation();
  // The last argument holds the read back until both ids are there and the field is enabled.
  const { data: chosen } = useRunDetails(projectId, value, projectId !== '' && value !== '' && !disabled);
  const title = readSnapshot(chosen?.scenarioVersion.sourceTestCaseSnapshot)?.title;
  // Stays falsy until the title is known; the label is the state until then.
  const chosenName = title && [title, chosen?.createdAt && formatMoment(language, chosen.createdAt)];
  const stateOf = (runId: string) => t(outcomeKey(runs?.find(({ id }) => id === runId)?.status));
  return (
    <SteadySelect
      classNames={executionFieldClasses('history')}
      label={t('desktopRun.history')}
      data={runs?.map(({ id }) => ({
        value: id,
        label: id === value && chosenName ? chosenName.filter(Boolean).join(' · ') : stateOf(id),
      }))}
      renderOption={({ option }) => (
        <RunOption projectId={projectId} runId={option.value} state={stateOf(option.value)} />
      )}
      value={value || null}
      onChange={(id) => onChange(id ?? '')}
      clearable
      allowDeselect={false}
      disabled={disabled}
    />
  );
}
