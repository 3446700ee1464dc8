/*
 * Fills the screen while an analysis runs, with a loading text for its mode above placeholders.
 */
import { Loader, Skeleton, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';
import type { AnalysisMode } from './use-analysis.ts';

/**
 * The spinner is hidden from screen readers, as the text beside it says the same and the parent
 * component announces it.
 */
export function AnalysisRunning({ mode }: { mode: AnalysisMode }) {
  const { t } = useTranslation();
  return (
    <>
      <div className={analysisPart('running')}>
        <Loader aria-hidden />
        <Text fw={600}>{t(`testcases.aiAnalysis.loading.${mode}`)}</Text>
        <Text size="sm" c="dimmed">
          {t('testcases.aiAnalysis.loading.description')}
        </Text>
      </div>
      <Skeleton height={96} />
      <Skeleton height={96} />
      <Skeleton height={96} />
    </>
  );
}
