import type { MobileRun, MobileRunEvent } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { MissingSecret } from '../../scenarios/secrets/missing-secret.tsx';
import { stepFailureText } from '../../words/step-failure-text.ts';

type Props = {
  projectId: string;
  event: MobileRunEvent;
  step: MobileRun['scenarioSnapshot']['steps'][number] | undefined;
};

/** Why a step did not pass, and what mends it where that can be done on the spot. */
export function StepFailure({ projectId, event, step }: Props) {
  const { t } = useTranslation();
  if (event.errorMessage === 'desktopSecrets.missing' && step?.valueRef) {
    return <MissingSecret projectId={projectId} name={step.valueRef} />;
  }
  return stepFailureText(event, step?.selectorValue, t);
}
