/*
 * Leads through selecting, running and reviewing an analysis. useAnalysis holds the state,
 * useApplySuggestions works on that same object, and the current step is derived from it on each
 * render instead of being stored. Hooks report unsaved work, open work and saving to the
 * surroundings, and the way back is disabled while an analysis runs or links are being saved.
 */
import { Alert, Stepper } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { useOpenWork, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { AnalysisContext } from './analysis-context.ts';
import { analysisPart } from './analysis-part.ts';
import { AnalysisReview } from './analysis-review.tsx';
import { AnalysisRunning } from './analysis-running.tsx';
import { AnalysisSelection } from './analysis-selection.tsx';
import { useAnalysis } from './use-analysis.ts';
import { useApplySuggestions } from './use-apply-suggestions.ts';

/** The way out of the screen, and what the frame around it must know to ask before work is lost. */
export type AnalysisFrame = {
  /** Back to the test cases, after a question when something would be lost. */
  onLeave: () => void;
  /**
   * Follows the saving of confirmed links, not the running of an analysis.
   */
  onSavingChange: (isSaving: boolean) => void;
};

type Props = AnalysisFrame & { projectId: string; project: AnalysisContext };

/**
 * The order counts: the index of a name is the step number used below, and the name completes the
 * message keys.
 */
const steps = ['select', 'run', 'review'] as const;

/** Has a model examine test cases; nothing is changed but the links that the user confirms. */
export function AiTestCaseAnalysis({ projectId, project, onLeave, ...frame }: Props) {
  const { t } = useTranslation();
  const analysis = useAnalysis(projectId, project);
  const { result, isRunning, isSelecting } = analysis;
  const apply = useApplySuggestions(projectId, analysis);
  // Running comes first, so an analysis repeated from the review moves from 2 back to 1 whatever
  // else is set. Otherwise selecting gives 0 and the rest gives 2.
  const step = isRunning ? 1 : isSelecting ? 0 : 2;

  // A running analysis counts as unsaved, and so does a mapping result with suggestions, since
  // these can still be applied. A mapping result with 0 suggestions, or a coverage or qa result,
  // does not.
  useUnsavedWork(isRunning || (result?.mode === 'mapping' && result.suggestions.length > 0));
  // This holds for a result of any mode, also while the user is selecting again.
  useOpenWork(result !== undefined);
  useReportedFlag(apply.isPending, frame.onSavingChange);

  // The step picks the entry: 0 announces nothing, 1 the loading text of the chosen mode, 2 the
  // name of the review step.
  useAnnouncement(
    [undefined, t(`testcases.aiAnalysis.loading.${analysis.mode}`), t('testcases.aiAnalysis.step.review')][
      step
    ],
  );

  const content = useRef<HTMLDivElement>(null);
  const shownStep = useRef(step);
  // A layout effect runs once the new step is in the DOM but before it is painted. On the first
  // run both values are equal, so focus is not taken on opening, and a user whose focus is still
  // somewhere is not pulled away. The tabIndex of -1 lets the div take focus from code while
  // staying out of the Tab order.
  useLayoutEffect(() => {
    // The button that led here is gone.
    if (shownStep.current !== step && isFocusLost()) content.current?.focus();
    // Must follow the comparison, which would otherwise never find a change.
    shownStep.current = step;
  }, [step]);

  return (
    <>
      <DetailHeader
        title={t('testcases.aiAnalysis.title')}
        description={t('testcases.aiAnalysis.subtitle')}
        backDisabled={isRunning || apply.isPending}
        onBack={onLeave}
      />
      <Stepper
        active={step}
        size="sm"
        wrap={false}
        classNames={{ stepDescription: analysisPart('step-description') }}
      >
        {steps.map((name, index) => (
          <Stepper.Step
            key={name}
            allowStepClick={false}
            aria-current={index === step ? 'step' : undefined}
            label={t(`testcases.aiAnalysis.step.${name}`)}
            description={t(`testcases.aiAnalysis.step.${name}Description`)}
          />
        ))}
      </Stepper>
      <Alert color="gray" title={t('testcases.aiAnalysis.noticeTitle')}>
        {t('testcases.aiAnalysis.notice')}
      </Alert>
      <div ref={content} tabIndex={-1} className={analysisPart('content')}>
        {isRunning ? (
          <AnalysisRunning mode={analysis.mode} />
        ) : result && !isSelecting ? (
          <AnalysisReview analysis={analysis} result={result} apply={apply} />
        ) : (
          <AnalysisSelection analysis={analysis} project={project} onCancel={onLeave} />
        )}
      </div>
    </>
  );
}
