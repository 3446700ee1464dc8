import { Alert, Box, Checkbox, Text } from '@mantine/core';
import { useMemo, useRef, useState } from 'react';
import { type RowList, VirtualRows } from '../../core/controls/rows/virtual-rows.tsx';
import type { MappedTestCase } from '../../core/data/designs/mapping.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';
import { analysisPart } from './analysis-part.ts';
import { ContextBlock } from './context-block.tsx';
import type { AnalysisForm } from './use-analysis.ts';
import { useChoice } from './use-choice.ts';

type Props = { form: AnalysisForm; testCases: readonly MappedTestCase[] };

const estimateHeight = () => 50;

export function TestCasesBlock({ form, testCases }: Props) {
  const { t } = useTranslation();
  const { ids, toggle, block } = useChoice(form, 'testCaseIds', testCases);
  const rows = useMemo(() => testCases.map((testCase) => ({ key: testCase.id, testCase })), [testCases]);
  const list = useRef<RowList>(null);
  const [focusedId, setFocusedId] = useState<string>();
  return (
    <ContextBlock {...block} label={t('testcases.aiAnalysis.contextSelect.testCases')}>
      {testCases.length === 0 ? (
        <Alert color="orange">{t('testcases.aiAnalysis.contextSelect.noTestCases')}</Alert>
      ) : (
        <VirtualRows
          listRef={list}
          rows={rows}
          estimateHeight={estimateHeight}
          pinnedKeys={[focusedId]}
          areaProps={{ className: analysisPart('cases') }}
          renderRow={({ testCase }) => {
            const code = formatTestCaseCode(testCase.caseNumber);
            return (
              <Box
                component="label"
                className={analysisPart('case')}
                onFocus={() => setFocusedId(testCase.id)}
              >
                <Checkbox
                  size="xs"
                  aria-label={testCase.title}
                  checked={ids.has(testCase.id)}
                  onChange={() => toggle(testCase)}
                />
                <span className={analysisPart('text')}>
                  {code && (
                    <Text size="xs" c="dimmed" span mr={8}>
                      {code}
                    </Text>
                  )}
                  {testCase.title}
                  {testCase.testCaseSection && (
                    <Text size="xs" c="dimmed" span display="block">
                      {testCase.testCaseSection.title}
                    </Text>
                  )}
                </span>
              </Box>
            );
          }}
        />
      )}
    </ContextBlock>
  );
}
