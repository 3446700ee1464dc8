import { SteadySelect } from '../../../core/controls/steady-select.tsx';
import type { MobileRunEntry } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { executionFieldClasses } from '../execution-classes.ts';
import { RunOption } from './run-option.tsx';

type Props = {
  projectId: string;
  /** The newest first. */
  runs: MobileRunEntry[];
  value: string;
  onChange: (runId: string) => void;
  disabled: boolean;
};

/** Chooses one of the runs that the service still lists. */
export function RunHistory({ projectId, runs, value, onChange, disabled }: Props) {
  const { t } = useTranslation();
  return (
    <SteadySelect
      classNames={executionFieldClasses('history')}
      label={t('desktopRun.history')}
      data={runs.map(({ id, status }) => ({ value: id, label: `${id} (${status})` }))}
      renderOption={({ option }) => (
        <RunOption projectId={projectId} runId={option.value} label={option.label} />
      )}
      value={value || null}
      onChange={(id) => onChange(id ?? '')}
      clearable
      allowDeselect={false}
      disabled={disabled}
    />
  );
}
