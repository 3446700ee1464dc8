/*
 * Holds the generation form, works out from it the context, the credit estimate and whether a run
 * may start, and carries out the run. Starting validates the form, sends the request and appends
 * the drafts to the review that was passed in. The form is kept per project, so its contents can
 * come back when the hook is mounted again.
 */
import { notifications } from '@mantine/notifications';
import { useEffect, useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { useAiCreditEstimate } from '../../core/data/ai-cases/ai-credits.ts';
import {
  type AiGenerationForm,
  aiGenerationFormSchema,
  DEFAULT_MAX_STEPS,
  NO_SECTION_VALUE,
} from '../../core/data/ai-cases/ai-forms.ts';
import { useAiTestCaseProfiles } from '../../core/data/ai-cases/ai-profiles.ts';
import { useGenerateAiTestCaseDrafts } from '../../core/data/ai-cases/generate-drafts.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { chosenContext, type ProjectContext } from './generation-context.ts';
import type { DraftReview } from './use-draft-review.ts';

type Options = {
  projectId: string;
  project: ProjectContext;
  initialSectionId: string | null;
  review: DraftReview;
  /** Drafts are being stored. */
  isApplying: boolean;
};

/** What the user asks of the model, what that will cost, and the run itself. */
export function useDraftGeneration({ projectId, project, initialSectionId, review, isApplying }: Options) {
  const { t } = useTranslation();
  const { form } = useKeptForm<AiGenerationForm, AiGenerationForm>({
    name: `ai-generation ${projectId}`,
    initial: {
      profileId: '',
      mode: 'pipeline',
      featureDescription: '',
      sectionId: initialSectionId ?? NO_SECTION_VALUE,
      designIds: [],
      ruleIds: [],
      maxSteps: DEFAULT_MAX_STEPS,
    },
    resolver: schemaResolver(aiGenerationFormSchema),
    // Only a written request counts as unsaved work; a chosen model, mode or design alone does
    // not.
    isUnsaved: ({ featureDescription }) => featureDescription !== '',
  });
  const { control, getValues, setValue } = form;
  const [profileId, mode, maxSteps, designIds, ruleIds] = useWatch({
    control,
    name: ['profileId', 'mode', 'maxSteps', 'designIds', 'ruleIds'],
  });
  const context = chosenContext(project, { designIds, ruleIds });

  const profiles = useAiTestCaseProfiles(projectId);
  const offered = profiles.data?.profiles;
  // False while the profiles are loading, so no run can start before the kept choice has been
  // confirmed by the list.
  const isUsable = offered?.some(({ id, disabled }) => id === profileId && !disabled) ?? false;
  // Clears a kept or chosen profile that the list no longer offers or has disabled. It waits for
  // the list, as a missing one says nothing about the choice, and leaves an empty choice alone so
  // that no error greets a fresh form.
  useEffect(() => {
    const chosen = getValues('profileId');
    if (!offered || !chosen || offered.some(({ id, disabled }) => id === chosen && !disabled)) return;
    setValue('profileId', '', { shouldValidate: true });
  }, [offered, getValues, setValue]);

  const run = useGenerateAiTestCaseDrafts(projectId);
  // Shared by the estimate and the request, so that both speak of the same run. The step limit is
  // left out in fast mode, whatever the form still holds.
  const volume = { mode, designIds: context.designIds, ...(mode === 'pipeline' && { maxSteps }) };
  const estimate = useAiCreditEstimate(
    projectId,
    { feature: 'TESTCASE_GENERATION', ...volume },
    !run.isPending,
  );
  // An estimate that is missing or not enforced does not block a run.
  const isTooExpensive = estimate.data?.enforced === true && !estimate.data.sufficient;
  const canStart =
    !profiles.isError &&
    isUsable &&
    context.designs.length > 0 &&
    context.disconnectedCount === 0 &&
    !isTooExpensive &&
    !isApplying &&
    !review.isFull;

  // A ref, because it changes at once: a second click before the next render would still see the
  // old canStart.
  const isRunning = useRef(false);
  async function generate(values: AiGenerationForm): Promise<void> {
    // Trimmed, with blank ones dropped. The list is sent whenever the review has drafts, even if
    // no title is left in it.
    const existingDraftTitles = review.drafts.map(({ title }) => title.trim()).filter(Boolean);
    const { drafts, ...result } = await run.mutateAsync({
      ...volume,
      profileId: values.profileId,
      featureDescription: values.featureDescription,
      ruleIds: context.ruleIds,
      requestKey: crypto.randomUUID(),
      ...(review.drafts.length > 0 && { existingDraftTitles }),
    });
    // Zero means that nothing was appended, which would otherwise go unnoticed; hence the
    // notification.
    if (review.add(drafts, result) > 0) return;
    notifications.show({
      title: t('testcases.ai.appendTestCases'),
      message: t('testcases.ai.additional.noNewDrafts'),
    });
  }

  async function start(): Promise<void> {
    if (!canStart || isRunning.current) return;
    isRunning.current = true;
    try {
      // Calls generate only with valid values. If the request fails, the rejection passes through
      // handleSubmit to the catch, and finally frees the lock in each case.
      await form.handleSubmit(generate)();
    } catch {
      // Shown by the request itself; what was there stays.
    } finally {
      isRunning.current = false;
    }
  }

  return { form, context, profiles, run, estimate, canStart, start };
}

export type DraftGeneration = ReturnType<typeof useDraftGeneration>;
