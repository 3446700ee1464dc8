/*
 * Lists a candidate's steps in the order given, each with its source step, action and
 * expectations. A step that types a referenced value also gets a button, which passes the
 * reference's name up to the parent; nothing is stored here.
 */
import { Button, Text } from '@mantine/core';
import type { PreviewStep } from '../../../core/data/scenario-authoring/generation-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { actionWords } from '../../words/code-words.ts';

type Props = {
  steps: PreviewStep[];
  /** Lets the user store a value that a step types; absent while that isn't allowed. */
  onRegister: ((name: string) => void) | undefined;
};

/** What the scenario does, each step beside what the test case expects of it. */
export function PreviewSteps({ steps, onRegister }: Props) {
  // The two expectations are tested differently below. An empty sourceExpectedResult is left out
  // like null, whereas an empty expectedText is still shown, since expecting an empty text is a
  // demand of its own.
  const { t } = useTranslation();
  return (
    <ol className="vostrel-desktop-scenario-generation__steps">
      {steps.map((step, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a candidate's steps have no ids and never move
        <li key={index} className="vostrel-desktop-scenario-generation__step">
          <Text size="xs" c="dimmed">
            {step.sourceStepTitle}
          </Text>
          <Text size="sm" fw={600}>
            {t(actionWords[step.action])} · {step.targetLabel}
          </Text>
          {step.sourceExpectedResult && (
            <Text size="sm">
              {t('scenarioGeneration.sourceExpected', { value: step.sourceExpectedResult })}
            </Text>
          )}
          {typeof step.expectedText === 'string' && (
            <Text size="sm">{t('scenarioGeneration.textExpected', { value: step.expectedText })}</Text>
          )}
          {step.action === 'input' && step.valueRef && (
            <InputReference name={step.valueRef} onRegister={onRegister} />
          )}
        </li>
      ))}
    </ol>
  );
}

/**
 * Shows the name of a reference, not its value. Without onRegister the name stays readable and
 * only the button is disabled. The name is part of the button's aria-label because several steps
 * can have such a button, and their visible words are the same.
 */
function InputReference({ name, onRegister }: { name: string; onRegister: Props['onRegister'] }) {
  const { t } = useTranslation();
  return (
    <>
      <Text size="sm">{t('scenarioGeneration.inputReference', { name })}</Text>
      <Text size="xs" c="dimmed">
        {t('scenarioGeneration.inputNotice')}
      </Text>
      <Button
        variant="default"
        size="xs"
        aria-label={`${t('scenarioGeneration.registerReference')}: ${name}`}
        disabled={!onRegister}
        onClick={() => onRegister?.(name)}
      >
        {t('scenarioGeneration.registerReference')}
      </Button>
    </>
  );
}
