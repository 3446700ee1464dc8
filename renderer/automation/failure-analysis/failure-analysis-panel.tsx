/*
 * Shows the analysis section of an attempt, at first only with its notices and a button. Opening
 * it enables the hook to load the evidence, after which the history, the request form and the
 * chosen analysis appear. The child components share the one `panel` object from
 * `useAnalysisPanel`, so a choice in the history or an answered request changes what is read
 * below. The hook must therefore be called once here and not in each child.
 */
import { Button, Group, Stack, Text, Title } from '@mantine/core';
import { useRef } from 'react';
import { usePassedFocus } from '../../core/controls/focus/use-passed-focus.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { analysisStatusKey } from '../../core/data/failure-analysis/failure-analysis-keys.ts';
import type { FailureAnalysisRecord } from '../../core/data/failure-analysis/failure-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useRunNews } from '../runs/followed/use-run-news.ts';
import { AnalysisHistory } from './analysis-history.tsx';
import { AnalysisRequestForm } from './analysis-request-form.tsx';
import { AnalysisResult } from './analysis-result.tsx';
import { type AnalysisPanel, type AnalysisPanelProps, useAnalysisPanel } from './use-analysis-panel.ts';

/** Offers an AI's view of why an attempt failed. It is a suggestion beside the result, never in its place. */
export function FailureAnalysisPanel(props: AnalysisPanelProps) {
  const { t } = useTranslation();
  const panel = useAnalysisPanel(props);
  const title = useRef<HTMLHeadingElement>(null);
  // The button that opens the panel is gone once it is open, so the focus goes to the heading. Its
  // `tabIndex` of -1 lets code focus it without making it a stop for the tab key.
  usePassedFocus(panel.isOpened, () => title.current?.focus());
  return (
    <Stack component="section" gap="sm" className="vostrel-desktop-failure-analysis__root">
      <div>
        <Title ref={title} tabIndex={-1} order={4} size="h5">
          {t('failureAnalysis.title')}
        </Title>
        <Text size="sm" c="dimmed">
          {t('failureAnalysis.reviewNotice')}
        </Text>
        <Text size="xs" c="dimmed">
          {t('failureAnalysis.retentionNotice')}
        </Text>
      </div>
      {panel.isOpened ? (
        <OpenedPanel panel={panel} />
      ) : (
        <Button variant="default" w="fit-content" disabled={!panel.enabled} onClick={panel.open}>
          {t('failureAnalysis.open')}
        </Button>
      )}
    </Stack>
  );
}

function OpenedPanel({ panel }: { panel: AnalysisPanel }) {
  const { t } = useTranslation();
  const { enabled, preview, evidence, result, unanswered, isBusy } = panel;
  // Passes on the translated status of the analysis that was read, and undefined as long as there
  // is none.
  useRunNews(result.data && t(analysisStatusKey(result.data)));
  // Either takes the place of the button that sent the request.
  const recover = useRef<HTMLButtonElement>(null);
  const refresh = useRef<HTMLButtonElement>(null);
  // React sets a ref to null when its button goes. While a request is unanswered the recover
  // button exists and comes first; after an answer it is gone, and the refresh button of the new
  // analysis takes the focus.
  usePassedFocus(unanswered ?? panel.analysisId, () => (recover.current ?? refresh.current)?.focus());
  // A failed reload hides everything that rests on the evidence, even if older evidence is still
  // held, and leaves the retry button. The test also narrows the type of `evidence`, which the
  // last block below needs to read its hash.
  const isReadable = enabled && evidence !== undefined && !preview.isError;
  return (
    <>
      <WorkspaceStateView loading={preview.isLoading} error={panel.failure} centered={false} />
      {preview.isError && (
        <Button
          variant="default"
          w="fit-content"
          disabled={!enabled}
          loading={preview.isFetching}
          onClick={() => void preview.refetch()}
        >
          {t('failureAnalysis.open')}
        </Button>
      )}
      {isReadable && <AnalysisHistory panel={panel} />}
      {isReadable && <AnalysisRequestForm panel={panel} />}
      {unanswered && (
        <div>
          <Text size="sm" mb="xs">
            {t('failureAnalysis.recoveryNotice')}
          </Text>
          <Button
            ref={recover}
            loading={panel.isRequesting}
            disabled={!enabled || isBusy}
            onClick={panel.recover}
          >
            {t('failureAnalysis.recover')}
          </Button>
        </div>
      )}
      {panel.analysisId && (
        <Group>
          <Button
            ref={refresh}
            variant="default"
            size="xs"
            loading={result.isFetching}
            disabled={!enabled || isBusy}
            onClick={() => void result.refetch()}
          >
            {t('failureAnalysis.refresh')}
          </Button>
        </Group>
      )}
      {isReadable && result.data && !result.isError && (
        <ReadAnalysis analysis={result.data} evidenceHash={evidence.evidenceHash} />
      )}
    </>
  );
}

/** Findings about events that have changed since would mislead. */
function ReadAnalysis({ analysis, evidenceHash }: { analysis: FailureAnalysisRecord; evidenceHash: string }) {
  const { t } = useTranslation();
  // The hash in the record must equal that of the evidence now loaded. If they differ, only a
  // notice is shown, and the findings are not rendered at all.
  if (analysis.evidenceHash !== evidenceHash) return <Text size="sm">{t('failureAnalysis.outdated')}</Text>;
  return <AnalysisResult analysis={analysis} />;
}
