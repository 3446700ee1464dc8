import { Text } from '@mantine/core';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { useDiscoveryAiTraces } from '../../../core/data/discovery/use-discovery-ai-traces.ts';
import { useDiscoveryPreview } from '../../../core/data/discovery/use-discovery-preview.ts';
import type { useDiscoveryRun } from '../../../core/data/discovery/use-discovery-run.ts';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { DiscoveryNotice } from '../discovery-notice.tsx';
import { DiscoveryEventFeed } from '../feed/discovery-event-feed.tsx';
import { describeQuestion } from '../question/describe-question.ts';
import { DiscoveryQuestionDialog } from '../question/discovery-question-dialog.tsx';
import { useAnswer } from '../question/use-answer.ts';
import type { DiscoveryWorker } from '../use-discovery-worker.ts';
import { DiscoveryLivePreview } from './discovery-live-preview.tsx';

type Props = {
  projectId: string;
  runId: string;
  state: DiscoveryState;
  worker: DiscoveryWorker;
  run: ReturnType<typeof useDiscoveryRun>;
  /** Whether to go on reading the run. What was read before stays visible. */
  isObserving: boolean;
  /** Whether the user may answer questions now. */
  canAnswer: boolean;
  onFailure: (error: unknown) => void;
};

/** A running exploration: the device's screen, beside it what the AI does, and the AI's questions. */
export function LiveRun({ projectId, runId, state, worker, run, isObserving, ...props }: Props) {
  const { t } = useTranslation();
  const { phase, question, diagnostics } = state;
  // A question opens its dialog over other pages, too, and shows there what it is about.
  const preview = useDiscoveryPreview(projectId, runId, phase, isObserving, question?.sourceCaptureRef);
  const traces = useDiscoveryAiTraces(projectId, runId, isObserving && run.data !== undefined);
  const previewReload = useReload(preview.refetch);
  const tracesReload = useReload(traces.reload);
  const answer = useAnswer({ worker, run, ids: { projectId, runId }, onFailure: props.onFailure });

  return (
    <>
      {question && (
        <DiscoveryNotice tone="warning">
          <Text size="sm" fw={600}>
            {describeQuestion(t, question)}
          </Text>
          <Text size="sm">{t('appDiscovery.ui.help')}</Text>
          <Text size="xs">{t('appDiscovery.ui.liveResumeProbeHelp')}</Text>
          <DiscoveryQuestionDialog
            key={question.interactionRef}
            question={question}
            preview={preview.error ? null : preview.data}
            previewLoading={preview.isLoading}
            disabled={!props.canAnswer}
            pending={worker.answer.isPending}
            onAnswer={(given) => answer({ ...given, question })}
          />
        </DiscoveryNotice>
      )}
      <div className="vostrel-app-discovery-panel__observation-layout">
        <DiscoveryLivePreview
          preview={preview.data}
          phase={phase}
          error={preview.error}
          retrying={previewReload.isReloading}
          onRetry={previewReload.reload}
        />
        <DiscoveryEventFeed
          events={traces.data?.events ?? noEvents}
          diagnostics={diagnostics}
          phase={phase}
          isCut={traces.data?.isCut}
          loading={traces.isLoading}
          fetching={tracesReload.isReloading}
          error={traces.error}
          onRetry={tracesReload.reload}
        />
      </div>
    </>
  );
}

const noEvents: never[] = [];
