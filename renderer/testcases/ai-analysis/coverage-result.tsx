/*
 * Shows the answer of a coverage analysis as one card for each gap, with its risk as a coloured
 * badge, the missing cases as bullets and the recommendation below them. Without gaps a single
 * notice takes the place of the cards. When the answer also carries a QA analysis, that follows in
 * either case, drawn by its own component.
 */
import { Alert, Badge, Paper, Text } from '@mantine/core';
import type { AiCoverageResult } from '../../core/data/ai-cases/ai-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';
import { BulletLines } from './bullet-lines.tsx';
import { levelColor } from './levels.ts';
import { QaAnalysisResult } from './qa-analysis-result.tsx';

/** What the test cases miss. */
export function CoverageResult({ gaps, qaAnalysis }: Pick<AiCoverageResult, 'gaps' | 'qaAnalysis'>) {
  // The risk becomes part of a translation key, so a risk of high is looked up as
  // testcases.aiAnalysis.risk.high.
  const { t } = useTranslation();
  return (
    <>
      {gaps.length === 0 && <Alert color="teal">{t('testcases.aiAnalysis.coverage.noGaps')}</Alert>}
      {gaps.map(({ area, risk, missingCases, recommendation }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a result never changes, and areas may be alike.
        <Paper key={index} withBorder p="md" radius="md" className={analysisPart('card')}>
          <div className={analysisPart('row')}>
            <Text fw={600}>{area}</Text>
            <Badge variant="light" color={levelColor(risk)}>
              {t(`testcases.aiAnalysis.risk.${risk}`)}
            </Badge>
          </div>
          <Text size="sm" c="dimmed">
            {t('testcases.aiAnalysis.coverage.missingCases')}
          </Text>
          <BulletLines lines={missingCases} />
          <Alert color="blue">{recommendation}</Alert>
        </Paper>
      ))}
      {qaAnalysis && <QaAnalysisResult analysis={qaAnalysis} />}
    </>
  );
}
