/*
 * Lets the user choose the kind of analysis and the designs, rules and test cases to examine. The
 * state lives in the analysis object: the cards call setMode, the three blocks share its form, and
 * submitting calls run without arguments because the choices are already held there. Cancelling is
 * left to the caller.
 */
import { Badge, Button, Paper, Radio, Text, Title } from '@mantine/core';
import { IconChecklist, IconLink, IconZoomQuestion } from '@tabler/icons-react';
import { ignoreEnterInFields } from '../../core/forms/ignore-enter-in-fields.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { AnalysisContext } from './analysis-context.ts';
import { AnalysisOptionCard } from './analysis-option-card.tsx';
import { analysisPart } from './analysis-part.ts';
import { DesignsBlock } from './designs-block.tsx';
import { RulesBlock } from './rules-block.tsx';
import { TestCasesBlock } from './test-cases-block.tsx';
import type { AnalysisMode, useAnalysis } from './use-analysis.ts';

/**
 * The order is that of the cards. The name also completes the message keys: 'qa' leads to
 * 'testcases.aiAnalysis.qa.title'.
 */
const modes: [AnalysisMode, typeof IconLink][] = [
  ['mapping', IconLink],
  ['coverage', IconZoomQuestion],
  ['qa', IconChecklist],
];

type Props = {
  analysis: ReturnType<typeof useAnalysis>;
  project: AnalysisContext;
  onCancel: () => void;
};

/** Which analysis is wanted, and of which part of the project. */
export function AnalysisSelection({ analysis, project, onCancel }: Props) {
  // These come from a hook in the parent component, so the chosen mode outlasts this form, which
  // is unmounted while an analysis runs.
  const { form, mode, setMode, run } = analysis;
  const { t } = useTranslation();
  // noValidate turns off the browser's own checks. The radio group receives only a value, and each
  // card changes the mode through its onClick. Mantine buttons have the type 'button' unless told
  // otherwise, so cancelling or returning to the last result does not submit the form. The button
  // for the last result appears only when analysis offers returnToResult.
  return (
    <form
      id="ai-testcase-analysis-form"
      className={analysisPart('content')}
      noValidate
      onKeyDown={ignoreEnterInFields}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew, which would
        // lose the state.
        event.preventDefault();
        // Not awaited, because the parent moves to the next step by the state of analysis and not
        // by what this call returns.
        void run();
      }}
    >
      <div>
        <Title order={3} size="h5">
          {t('testcases.aiAnalysis.select.title')}
        </Title>
        <Text size="sm" c="dimmed">
          {t('testcases.aiAnalysis.select.description')}
        </Text>
      </div>
      <Radio.Group aria-label={t('testcases.aiAnalysis.select.title')} value={mode}>
        <div className={analysisPart('options')}>
          {modes.map(([option, Icon]) => (
            <AnalysisOptionCard
              key={option}
              checked={option === mode}
              title={t(`testcases.aiAnalysis.${option}.title`)}
              description={t(`testcases.aiAnalysis.${option}.description`)}
              icon={<Icon size={22} aria-hidden />}
              onClick={() => setMode(option)}
            />
          ))}
        </div>
      </Radio.Group>

      <Paper withBorder p="md" radius="md" className={analysisPart('content')}>
        <div>
          <div className={analysisPart('row')}>
            <Title order={3} size="h5">
              {t('testcases.aiAnalysis.contextSelect.title')}
            </Title>
            <Badge variant="light">{t('testcases.aiAnalysis.contextSelect.projectIncluded')}</Badge>
          </div>
          <Text size="sm" c="dimmed">
            {t('testcases.aiAnalysis.contextSelect.description')}
          </Text>
        </div>
        <DesignsBlock form={form} designs={project.designs} connections={project.connections} />
        <div className={analysisPart('columns')}>
          <RulesBlock form={form} rules={project.rules} ruleGroups={project.ruleGroups} />
          <TestCasesBlock form={form} testCases={project.testCases} />
        </div>
      </Paper>

      <footer className={analysisPart('actions')} data-stays="below">
        <Button variant="default" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        {analysis.returnToResult && (
          <Button variant="default" onClick={analysis.returnToResult}>
            {t('caseScreens.aiAnalysis.lastResult')}
          </Button>
        )}
        <SubmitButton>{t('testcases.aiAnalysis.start')}</SubmitButton>
      </footer>
    </form>
  );
}
