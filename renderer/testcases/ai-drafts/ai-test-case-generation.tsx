import { notifications } from '@mantine/notifications';
import { useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { useApplyAiTestCaseDrafts } from '../../core/data/ai-cases/apply-drafts.ts';
import type { RuleGroup } from '../../core/data/designs/rule-records.ts';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import type { HierarchyVersion } from '../../core/data/version-tokens.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AiGenerationProgress } from './ai-generation-progress.tsx';
import { ApplyRow } from './apply-row.tsx';
import { GenerateRow } from './generate-row.tsx';
import { generationPart } from './generation-classes.ts';
import type { ProjectContext } from './generation-context.ts';
import { ReviewPane } from './review-pane.tsx';
import { SetupPane } from './setup-pane.tsx';
import { useDraftGeneration } from './use-draft-generation.ts';
import { useDraftReview } from './use-draft-review.ts';

/** The ways out of the screen, and what the frame around it must know to ask before work is lost. */
export type GenerationFrame = {
  /** Back to the test cases, after a question when something would be lost. */
  onLeave: () => void;
  /** Back to the test cases, with nothing left to lose. */
  onDone: () => void;
  onOpenBilling: () => void;
  onSavingChange: (isSaving: boolean) => void;
};

type Props = GenerationFrame & {
  projectId: string;
  project: ProjectContext & { ruleGroups: readonly RuleGroup[] };
  sections: readonly TestCaseSection[];
  /** Where the drafts go unless another section is chosen. */
  initialSectionId: string | null;
  expectedVersion: HierarchyVersion;
};

/** Has a model draft test cases and lets the user judge them; only what is applied is stored. */
export function AiTestCaseGeneration(props: Props) {
  const { projectId, project, sections, initialSectionId, expectedVersion } = props;
  const { t } = useTranslation();
  const review = useDraftReview(projectId);
  const apply = useApplyAiTestCaseDrafts(projectId);
  const isApplying = apply.isPending;
  const generation = useDraftGeneration({ projectId, project, initialSectionId, review, isApplying });
  const { form, run } = generation;
  const isBusy = run.isPending || isApplying;

  const runNews = run.updateDelayed
    ? 'testcases.ai.progress.delayed'
    : run.isPending
      ? 'testcases.ai.loading.generate'
      : 'testcases.ai.progress.completed';
  // A run that failed is told by a dialog.
  useAnnouncement(run.progress && !run.isError ? t(runNews) : undefined);

  // A section that somebody has deleted leaves the drafts without one.
  const chosenSection = useWatch({ control: form.control, name: 'sectionId' });
  const sectionId = sections.find(({ id }) => id === chosenSection)?.id ?? null;

  useUnsavedWork(review.drafts.length > 0 || run.isPending);
  useReportedFlag(isApplying, props.onSavingChange);

  const canApply = !run.isPending && review.selected.length > 0 && review.areTitlesValid;
  const isSending = useRef(false);
  async function applySelected(): Promise<void> {
    if (!canApply || isBusy || isSending.current) return;
    isSending.current = true;
    try {
      const request = { expectedVersion, testCaseSectionId: sectionId, drafts: review.selected };
      const { createdCount, drafts } = await apply.mutateAsync(request);
      notifications.show({
        color: 'green',
        title: t('testcases.ai.applyCompleteTitle'),
        message: t('testcases.ai.applyComplete', { count: createdCount }),
      });
      review.remove(...drafts.map(({ id }) => id));
      // The others still wait for a judgement.
      if (drafts.length === review.drafts.length) props.onDone();
    } catch {
      // Shown by the request itself; the drafts stay for another attempt.
    } finally {
      isSending.current = false;
    }
  }

  return (
    <>
      <DetailHeader
        title={t('testcases.ai.title')}
        description={t('testcases.ai.subtitle')}
        backDisabled={isApplying}
        onBack={props.onLeave}
      />
      <div className={generationPart('panes')}>
        <SetupPane
          projectId={projectId}
          project={project}
          form={form}
          context={generation.context}
          profiles={generation.profiles}
          disabled={isBusy}
          onSubmit={generation.start}
        >
          <GenerateRow generation={generation} review={review} onOpenBilling={props.onOpenBilling} />
        </SetupPane>
        <ReviewPane
          review={review}
          designs={project.designs}
          disabled={isBusy}
          isGenerating={run.isPending}
          progress={
            run.progress && (
              <AiGenerationProgress
                progress={run.progress}
                pending={run.isPending}
                failed={run.isError}
                elapsedMs={run.elapsedMs}
                updateDelayed={run.updateDelayed}
                detailed={run.variables?.mode === 'pipeline'}
              />
            )
          }
        >
          <ApplyRow
            sections={sections}
            sectionId={sectionId}
            onChooseSection={(value) => form.setValue('sectionId', value, { shouldDirty: true })}
            isBusy={isBusy}
            isApplying={isApplying}
            canApply={canApply}
            onApply={applySelected}
          />
        </ReviewPane>
      </div>
    </>
  );
}
