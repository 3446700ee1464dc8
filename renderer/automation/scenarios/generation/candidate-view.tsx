/*
 * Shows a candidate's summary and steps, and below them what its status allows: a confirmation
 * with an accept button under REVIEW_REQUIRED, a notice under ACCEPTED. Acceptance runs through
 * the review hook, while its pending state and error are read from the shared work object. A
 * step's request to register a value comes up as a name, which opens the secret dialog.
 */
import { Button, Text } from '@mantine/core';
import { useRef, useState } from 'react';
import { usePassedFocus } from '../../../core/controls/focus/use-passed-focus.ts';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import type { ScenarioGeneration } from '../../../core/data/scenario-authoring/generation-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { MobileSecretDialog } from '../secrets/mobile-secret-dialog.tsx';
import { ConfirmationCheckbox } from '../validation/confirmation-checkbox.tsx';
import { ScenarioExecutionHistory } from '../validation/scenario-execution-history.tsx';
import { CandidateSummary } from './candidate-summary.tsx';
import { PreviewSteps } from './preview-steps.tsx';
import { useCandidateReview } from './use-candidate-review.ts';
import type { ScenarioGenerationWork } from './use-scenario-generation.ts';

type Props = { work: ScenarioGenerationWork; candidate: ScenarioGeneration };

/** One scenario that the model has written, to be read and accepted. */
export function CandidateView({ work, candidate }: Props) {
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const { projectId, accept } = work;
  // One flag from here, canReview, disables the checkbox and the button together.
  const review = useCandidateReview(work, candidate);
  // Refetches the query that this candidate comes from, so a refresh of the execution history
  // renews the status and steps too.
  const { isReloading, reload } = useReload(work.candidate.refetch);
  // The empty string means that the dialog is closed. Any other name opens it and is both its
  // initial and its fixed name.
  const [secretName, setSecretName] = useState('');
  const { status, executionHistory } = candidate;
  // Null unless the status is ACCEPTED, as only then is the paragraph rendered; hence the optional
  // call below.
  const outcome = useRef<HTMLParagraphElement>(null);
  // Acceptance takes away the button that was just pressed, and keyboard focus would be lost with
  // it. The notice has tabIndex -1, so it can receive focus from code without becoming a tab stop.
  usePassedFocus(status, () => outcome.current?.focus());
  // Serves selecting as well as closing: the step already names its reference, so the selected
  // value isn't needed here.
  const closeSecrets = () => setSecretName('');
  return (
    <article className="vostrel-desktop-scenario-generation__candidate">
      <CandidateSummary candidate={candidate} isOfOtherApp={candidate.appId !== work.app.id} />
      <PreviewSteps steps={candidate.preview ?? []} onRegister={work.isLocked ? undefined : setSecretName} />
      {status === 'REVIEW_REQUIRED' && (
        <>
          <ConfirmationCheckbox
            confirmation={review.confirmation}
            label="scenarioGeneration.review"
            demand="scenarioGeneration.reviewRequired"
            disabled={!review.canReview}
          />
          <Button loading={accept.isPending} disabled={!review.canReview} onClick={review.accept}>
            {t('scenarioGeneration.accept')}
          </Button>
          <WorkspaceStateView error={accept.error} centered={false} />
        </>
      )}
      {executionHistory && (
        <ScenarioExecutionHistory history={executionHistory} refresh={reload} refreshing={isReloading} />
      )}
      {status === 'ACCEPTED' && (
        <Text size="sm" ref={outcome} tabIndex={-1}>
          {t('scenarioGeneration.acceptedNotice')}
        </Text>
      )}
      <MobileSecretDialog
        scope={{ ...scope, projectId }}
        opened={secretName !== ''}
        onClose={closeSecrets}
        onSelect={closeSecrets}
        initialName={secretName}
        fixedName={secretName}
        enabled={!work.isLocked}
      />
    </article>
  );
}
