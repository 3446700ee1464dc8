/*
 * Offers the test cases as a list to tick, each with its code, title and section. The ticks are
 * kept in the testCaseIds field of the form; useChoice supplies the ids and the toggle for the
 * rows, and the counts, error and focus target for the block around them. Without test cases a
 * notice takes the place of the list.
 */
import { Alert, Text } from '@mantine/core';
import type { MappedTestCase } from '../../core/data/designs/mapping.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';
import { ChoiceRows } from './choice-rows.tsx';
import { ContextBlock } from './context-block.tsx';
import type { AnalysisForm } from './use-analysis.ts';
import { useChoice } from './use-choice.ts';

type Props = { form: AnalysisForm; testCases: readonly MappedTestCase[] };

/**
 * A first guess, the same for a row with a section and for one without, although the section adds
 * a line.
 */
const estimateHeight = () => 50;
/**
 * The checkbox is announced by the title alone, without code or section.
 */
const nameOf = ({ title }: MappedTestCase) => title;

export function TestCasesBlock({ form, testCases }: Props) {
  const { t } = useTranslation();
  const { ids, toggle, block } = useChoice(form, 'testCaseIds', testCases);
  // Used twice: as the heading of the block and as the accessible name of the list in it.
  const label = t('testcases.aiAnalysis.contextSelect.testCases');
  return (
    <ContextBlock {...block} label={label}>
      {testCases.length === 0 ? (
        <Alert color="orange">{t('testcases.aiAnalysis.contextSelect.noTestCases')}</Alert>
      ) : (
        <ChoiceRows
          label={label}
          choices={testCases}
          nameOf={nameOf}
          ids={ids}
          onToggle={toggle}
          estimateHeight={estimateHeight}
          part="case"
        >
          {({ caseNumber, title, testCaseSection }) => {
            // Kept in a variable because it is both tested and shown: an empty code leaves out its
            // element, and the margin with it.
            const code = formatTestCaseCode(caseNumber);
            return (
              <>
                {code && (
                  <Text size="xs" c="dimmed" span mr={8}>
                    {code}
                  </Text>
                )}
                {title}
                {testCaseSection && (
                  <Text size="xs" c="dimmed" span display="block">
                    {testCaseSection.title}
                  </Text>
                )}
              </>
            );
          }}
        </ChoiceRows>
      )}
    </ContextBlock>
  );
}
