import { Select } from '@mantine/core';
import { useMemo } from 'react';
import { htmlToTextLines } from '../../../../core/data/html-to-text-lines.ts';
import type { TestCaseStep } from '../../../../core/data/test-cases/test-case-records.ts';
import { selectClasses } from '../../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { element } from './editor-classes.ts';

type Props = {
  'data-field': string;
  error: string | false;
  tcSteps: TestCaseStep[];
  value: string;
  onChange: (tcStepId: string) => void;
};

/** Links a step to the test case's step that it carries out, and shows the instructions of that. */
export function TcStepChoice({ tcSteps, value, onChange, ...field }: Props) {
  const { t } = useTranslation();
  const options = useMemo(
    () =>
      tcSteps.map(({ id, title }, index) => ({
        value: id,
        label: title || t('desktopScenario.tcStepIndex', { index: index + 1 }),
      })),
    [tcSteps, t],
  );
  const instructions = tcSteps.find(({ id }) => id === value)?.descriptionHTML ?? '';
  const text = useMemo(() => htmlToTextLines(instructions).join(' '), [instructions]);
  return (
    <Select
      {...field}
      classNames={selectClasses(element('tc-step'))}
      label={t('desktopScenario.tcStep')}
      // Takes its line even without a text, so that the fields below stand still.
      description={text || ' '}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      data={options}
      value={value || null}
      onChange={(chosen) => chosen && onChange(chosen)}
      searchable
      selectFirstOptionOnChange
      allowDeselect={false}
    />
  );
}
