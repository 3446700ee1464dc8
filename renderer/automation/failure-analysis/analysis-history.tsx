/*
 * Lists the analyses of an attempt in a select, labelled with model, status and time, and loads
 * further pages on demand. A choice goes to the shared panel state, which then reads that
 * analysis.
 */
import { Button, Select } from '@mantine/core';
import { analysisStatusKey } from '../../core/data/failure-analysis/failure-analysis-keys.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { AnalysisPanel } from './use-analysis-panel.ts';

/** The analyses that were made of the attempt. To read one costs nothing. */
export function AnalysisHistory({ panel }: { panel: AnalysisPanel }) {
  const { t, language } = useTranslation();
  const { history, preview, isBusy, unanswered } = panel;
  // `chooseAnalysis` resets the panel's request, so no other entry may be picked while a request
  // runs or is still unanswered. An empty history has nothing to pick and is locked as well.
  const isLocked = isBusy || unanswered !== undefined || history.length === 0;
  return (
    <>
      <Select
        label={t('failureAnalysis.history')}
        data={history.map((entry) => ({
          value: entry.id,
          label: [
            entry.selectedModel,
            t(analysisStatusKey(entry)),
            formatMoment(language, entry.createdAt),
          ].join(' · '),
        }))}
        value={panel.analysisId || null}
        onChange={(id) => id && panel.chooseAnalysis(id)}
        allowDeselect={false}
        disabled={isLocked}
      />
      {preview.hasNextPage && (
        <Button
          variant="subtle"
          size="xs"
          w="fit-content"
          loading={preview.isFetchingNextPage}
          disabled={isLocked || preview.isFetching}
          onClick={() => void preview.fetchNextPage()}
        >
          {t('failureAnalysis.historyMore')}
        </Button>
      )}
    </>
  );
}
