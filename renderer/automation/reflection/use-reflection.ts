/*
 * Ties the choice of a target to a preview of the changes, the user's confirmation and the final
 * request. The chosen ids and the attempt select the preview; its text and the attempt's content
 * feed the confirmation, which falls when either changes. `submit` sends back the hash and
 * versions of the preview that was shown. The memo and the target are kept outside the component
 * and picked up again on the next mount.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { ReflectionForm } from '../../core/data/mobile-runs/reflection-form.ts';
import type { ReflectionPreview } from '../../core/data/mobile-runs/reflection-records.ts';
import { readSnapshot } from '../../core/data/mobile-runs/test-case-snapshot.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { useStandingFailure } from '../../core/data/reading/use-standing-failure.ts';
import { testCaseQuery } from '../../core/data/test-cases/test-case-queries.ts';
import { dropHalfTyped, findHalfTyped, keepHalfTyped } from '../../core/session/half-typed.ts';
import { useReflectionPreview } from './use-reflection-preview.ts';
import { type ReflectionTarget, useReflectionTarget } from './use-reflection-target.ts';
import { useReviewConfirmation } from './use-review-confirmation.ts';

type Options = { run: MobileRun; attemptId: string; enabled: boolean };

/** Lets the user review what an attempt's result would change in a record, and apply it. */
export function useReflection({ run, attemptId, enabled }: Options) {
  const { projectId, scenarioVersion } = run;
  const { testCaseId } = scenarioVersion;
  const place = [`reflection of ${run.id}`, attemptId] as const;
  const kept = findHalfTyped<ReflectionTarget>(...place);
  const [memo, setMemo] = useState(kept?.text ?? '');
  const [isInvalid, setIsInvalid] = useState(false);

  const { project, members, canWrite } = useProjectPermission(projectId);
  const testCase = useDesktopQuery(testCaseQuery(testCaseId, projectId), enabled);
  // Without a kept entry, the choice starts from the runner and record that the run itself names;
  // the empty milestone is then derived from the runner's plan.
  const own = { milestoneId: '', runnerId: run.testRunnerId ?? '', recordId: run.testCaseRecordId ?? '' };
  const choice = useReflectionTarget({
    projectId,
    testCaseId,
    initial: kept?.seen ?? own,
    enabled,
  });
  const { target, reads } = choice;
  // The note outlasts its panel, as users look at other runs meanwhile.
  useEffect(() => {
    // There is no dependency list, so this follows each render and keeps the target current along
    // with the memo. An empty memo drops the entry, and the chosen target with it.
    if (memo) keepHalfTyped(...place, { text: memo, seen: target });
    else dropHalfTyped(...place);
  });
  const selection = { attemptId, testRunnerId: target.runnerId, testCaseRecordId: target.recordId };
  const isPreviewed = enabled && reads.steps.isSuccess;
  const { preview, apply, refresh } = useReflectionPreview(run, selection, isPreviewed);

  // Compared as text, so a run read again with equal content doesn't count as a change.
  const attempt = JSON.stringify(run.attempts.find(({ id }) => id === attemptId));
  const review = useReviewConfirmation(preview.data && textOfReview(preview.data), attempt);
  // Starts with the current attempt, so the first run of the effect reads nothing again.
  const previewedAttempt = useRef(attempt);
  // An effect event sees the latest `isPreviewed` and `preview` without making the effect run when
  // they change.
  const readPreviewAgain = useEffectEvent(() => void (isPreviewed && preview.refetch()));
  useEffect(() => {
    if (attempt !== previewedAttempt.current) readPreviewAgain();
    previewedAttempt.current = attempt;
  }, [attempt]);

  const original =
    readSnapshot(preview.data?.originalSnapshot) ?? readSnapshot(scenarioVersion.sourceTestCaseSnapshot);
  const current = readSnapshot(preview.data?.currentSnapshot);
  const needed = [project, members, ...Object.values(reads)];
  // A preview that is being read again may be outdated, so it can't be applied until the new one
  // is there. Both snapshots must be of the run's own test case.
  const isApplicable =
    enabled &&
    canWrite &&
    preview.data?.canApply === true &&
    !preview.isFetching &&
    ![...needed, preview].some(({ isError }) => isError) &&
    original?.id === testCaseId &&
    current?.id === testCaseId;

  const failure = useStandingFailure(...needed, testCase, preview);
  // A ref, since a second click before the next render would still see an old state value.
  const isApplying = useRef(false);
  const submit = async () => {
    const form = { ...target, reviewed: review.isConfirmed, memo };
    const isValid = ReflectionForm.safeParse(form).success;
    setIsInvalid(!isValid);
    if (!isValid || !isApplicable || !preview.data || isApplying.current) return;
    const { reviewHash, expectedRecordStatusVersion, expectedStepStatusVersions } = preview.data;
    isApplying.current = true;
    try {
      const applied = await apply.mutateAsync({
        ...selection,
        expectedReviewHash: reviewHash,
        expectedRecordStatusVersion,
        expectedStepStatusVersions,
        ...(memo && { memo }),
      });
      review.settle(false);
      // What was typed meanwhile isn't stored yet.
      if (findHalfTyped(...place)?.text === applied.memo) {
        // If 'ok' was applied and the kept text is 'ok now' by then, the two differ and the memo
        // stays.
        dropHalfTyped(...place);
        setMemo('');
      }
    } catch {
      // The panel shows the error of the mutation.
      review.settle(true);
    } finally {
      isApplying.current = false;
    }
  };

  return {
    choice,
    changeTarget: (change: () => void) => {
      change();
      // A result or error of the mutation belongs to the old target.
      apply.reset();
      review.settle(false);
    },
    members: members.data,
    original,
    current: current ?? readSnapshot(testCase.data && { schemaVersion: 1, testCase: testCase.data }),
    preview,
    review,
    memo,
    setMemo,
    isInvalid,
    isApplicable,
    apply,
    submit,
    failure: failure ?? apply.error,
    retry: () => {
      review.confirm(false);
      if (apply.isError) apply.reset();
      for (const reading of [project, members, testCase]) void reading.refetch();
      void refresh();
    },
  };
}

/** The part of a preview that the user confirms; other changes need no new confirmation. */
function textOfReview(preview: ReflectionPreview): string {
  // Serialised so that two readings with the same values compare equal. If a step's `newStatus`
  // goes from PASSED to FAILED, the text differs and the confirmation falls.
  const { attemptId, recordId, reviewHash, canApply, newStatus, sourceTestCaseHash } = preview;
  const { expectedRecordStatusVersion, expectedStepStatusVersions, steps } = preview;
  return JSON.stringify([
    [attemptId, recordId, reviewHash, canApply, newStatus, sourceTestCaseHash],
    [expectedRecordStatusVersion, expectedStepStatusVersions],
    steps.map((step) => [step.id, step.previousStatus, step.newStatus]),
  ]);
}
