/*
 * Shows a finished analysis: its heading, the counts of what was examined, and the body that fits
 * its mode. Selecting again, repeating and choosing suggestions go back to the analysis object,
 * while applying goes to apply, so nothing is stored here.
 */
import { Button, Text, Title } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AnalysisContextBadges } from './analysis-context-badges.tsx';
import { analysisPart } from './analysis-part.ts';
import { CoverageResult } from './coverage-result.tsx';
import { MappingResult } from './mapping-result.tsx';
import { QaAnalysisResult } from './qa-analysis-result.tsx';
import type { AnalysisResult, useAnalysis } from './use-analysis.ts';
import type { useApplySuggestions } from './use-apply-suggestions.ts';

type Props = {
  analysis: ReturnType<typeof useAnalysis>;
  /**
   * Passed beside analysis because the caller has already checked that it is there. Heading and
   * body follow its mode, not the one currently chosen in analysis.
   */
  result: AnalysisResult;
  /**
   * While it is pending, both buttons at the top are disabled, so a result cannot be left or
   * replaced while its links are being saved.
   */
  apply: ReturnType<typeof useApplySuggestions>;
};

/**
 * Each check of result.mode also narrows the type, which gives access to suggestions for mapping,
 * gaps and qaAnalysis for coverage, and analysis for qa.
 */
export function AnalysisReview({ analysis, result, apply }: Props) {
  const { t } = useTranslation();
  return (
    <>
      <div className={analysisPart('row')}>
        <div className={analysisPart('heading')}>
          <Title order={3} size="h5">
            {t(`testcases.aiAnalysis.${result.mode}.title`)}
          </Title>
          <Text size="sm" c="dimmed">
            {t(`testcases.aiAnalysis.${result.mode}.description`)}
          </Text>
        </div>
        <div className={analysisPart('row')}>
          <Button variant="subtle" disabled={apply.isPending} onClick={analysis.selectAnother}>
            {t('testcases.aiAnalysis.backToSelect')}
          </Button>
          <Button variant="default" disabled={apply.isPending} onClick={analysis.run}>
            {t('testcases.aiAnalysis.runAgain')}
          </Button>
        </div>
      </div>
      <AnalysisContextBadges context={result.context} />
      {result.mode === 'mapping' && (
        <MappingResult
          suggestions={result.suggestions}
          chosenIds={analysis.chosenIds}
          onChoose={analysis.choose}
          isApplying={apply.isPending}
          onApply={apply.ask}
        />
      )}
      {result.mode === 'coverage' && <CoverageResult gaps={result.gaps} qaAnalysis={result.qaAnalysis} />}
      {result.mode === 'qa' && <QaAnalysisResult analysis={result.analysis} />}
    </>
  );
}
