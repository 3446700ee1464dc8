import { ColorSwatch } from '@mantine/core';
import { SteadySelect } from '../../../core/controls/steady-select.tsx';
import type { MobileRunEntry } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { executionFieldClasses } from '../execution-classes.ts';
import { outcomeColor } from './verdict-badge.tsx';

type Props = {
  /** The newest first. */
  runs: MobileRunEntry[];
  value: string;
  onChange: (runId: string) => void;
  disabled: boolean;
};

/** Leads to the runs that the service still lists. */
export function RunHistory({ runs, value, onChange, disabled }: Props) {
  const { t } = useTranslation();
  const statuses = new Map(runs.map(({ id, status }) => [id, status]));
  return (
    <SteadySelect
      classNames={executionFieldClasses('history')}
      label={t('desktopRun.history')}
      data={runs.map(({ id, status }) => ({ value: id, label: `${id} (${status})` }))}
      renderOption={({ option }) => (
        <>
          <ColorSwatch
            size={10}
            color={`var(--mantine-color-${outcomeColor(statuses.get(option.value))}-filled)`}
          />
          {option.label}
        </>
      )}
      value={value || null}
      onChange={(id) => onChange(id ?? '')}
      clearable
      allowDeselect={false}
      disabled={disabled}
    />
  );
}
