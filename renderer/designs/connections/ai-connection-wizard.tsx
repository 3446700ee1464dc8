/*
 * Leads through three steps: setup, confirmation and the run of the model. The form and the
 * mutation live here, above the steps, so that the entries survive moving back and forth and the
 * run's result reaches the bar of steps as well as the last step. Generating moves to the last
 * step at once, and a failure returns to the confirmation. Leaving asks first if a typed prompt
 * would be lost.
 */
import { Alert, Button, Stepper, Text, Title } from '@mantine/core';
import { IconArrowLeft, IconInfoCircle } from '@tabler/icons-react';
import { useEffect, useRef, useState } from 'react';
import { useConfirmDiscard } from '../../core/controls/dialogs/confirm-discard.tsx';
import { usePassedFocus } from '../../core/controls/focus/use-passed-focus.ts';
import {
  aiConnectionFormSchema,
  useGenerateAiDesignConnections,
} from '../../core/data/designs/ai-design-connections.ts';
import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { DesignGraphVersion } from '../../core/data/version-tokens.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AiConnectionConfirmation } from './ai-connection-confirmation.tsx';
import { AiConnectionRun } from './ai-connection-run.tsx';
import { AiConnectionSetup } from './ai-connection-setup.tsx';
import './ai-connection.css';

type Props = {
  projectId: string;
  /**
   * The ids of these designs are sent as they stand when the run is started, and their number is
   * the one shown in the first two steps.
   */
  designs: readonly Design[];
  existingConnections: readonly DesignConnection[];
  /**
   * Goes into the request unchanged, as it stands when the user starts the run.
   */
  expectedVersion: DesignGraphVersion | '';
  onBack: () => void;
};

const noRequest = { model: '', prompt: '' };
/**
 * The order matters: the step state is an index into this list, and the names are also parts of
 * the translation keys.
 */
const steps = ['setup', 'confirm', 'apply'] as const;

/** Lets a model propose connections between the designs on show. */
export function AiConnectionWizard({
  projectId,
  designs,
  existingConnections,
  expectedVersion,
  onBack,
}: Props) {
  const { t } = useTranslation();
  const confirmDiscard = useConfirmDiscard();
  // The data is undefined until a run succeeds. From then on it marks all three steps as done,
  // since the active index becomes 3, and turns the last step into its result.
  const { mutate, data, isPending } = useGenerateAiDesignConnections(projectId);
  // The name contains the project, so what is kept for one project does not turn up in another.
  const { form, isUnsaved } = useKeptForm({
    name: `ai-connections:${projectId}`,
    resolver: schemaResolver(aiConnectionFormSchema),
    initial: noRequest,
    // Only a prompt is worth a question: a chosen model alone does not count, nor does a prompt of
    // mere spaces. Once there is a result, the prompt has served its purpose.
    isUnsaved: ({ prompt }) => prompt.trim() !== '' && !data,
  });
  const [step, setStep] = useState(0);
  // The step is only ever set to 0, 1 or 2, so the fallback just gives the type a definite name.
  const stepName = steps[step] ?? 'apply';
  const area = useRef<HTMLElement>(null);
  // Moves the focus into the wizard when it opens. The area has a tabIndex of -1, so it can take
  // the focus from code without becoming a stop for the Tab key.
  useEffect(() => area.current?.focus(), []);
  // The pressed button disappears with its step; on the next button a second Enter would start the model.
  usePassedFocus(step, () => area.current?.focus());
  // Shows the result without taking the focus, as the user may be doing something else by now.
  useEffect(() => {
    // With "nearest" nothing scrolls if the area is already in sight.
    if (data) area.current?.scrollIntoView({ block: 'nearest' });
  }, [data]);

  // Serves both the button in the header and the cancel button of the setup. The last step calls
  // onBack directly, as its button appears only with a result, when nothing is unsaved any more.
  const leave = () =>
    isUnsaved
      ? confirmDiscard({ messageClass: 'vostrel-ai-connection__message', onDiscard: onBack })
      : onBack();

  const generate = () => {
    // Parses before the step changes, so values that do not fit the schema throw while the
    // confirmation is still on show. Normally they fit, as the setup has already validated them.
    const { model, prompt } = aiConnectionFormSchema.parse(form.getValues());
    // Shows the run before the answer comes; if the request fails, onError goes back to the
    // confirmation, where it can be started again.
    setStep(2);
    // An empty prompt is left out altogether: spreading an empty string adds no property, while
    // "login flow" adds { prompt: "login flow" }.
    mutate(
      { designIds: designs.map(({ id }) => id), model, expectedVersion, ...(prompt && { prompt }) },
      { onError: () => setStep(1) },
    );
  };

  const counts = { designCount: designs.length, existingCount: existingConnections.length };
  return (
    <section className="vostrel-ai-connection" aria-label={t('designs.aiConnection.title')}>
      <header className="vostrel-ai-connection__header">
        <div>
          <Title order={2} size="h4">
            {t('designs.aiConnection.title')}
          </Title>
          <Text size="sm" c="dimmed">
            {t('designs.aiConnection.subtitle')}
          </Text>
        </div>
        <Button
          variant="default"
          size="xs"
          leftSection={<IconArrowLeft size={14} aria-hidden />}
          disabled={isPending}
          onClick={leave}
        >
          {t('designs.aiConnection.backToDesigns')}
        </Button>
      </header>
      <Stepper
        active={data ? steps.length : step}
        size="xs"
        wrap={false}
        classNames={{
          step: 'vostrel-ai-connection__mark',
          stepDescription: 'vostrel-ai-connection__hint',
          separator: 'vostrel-ai-connection__line',
        }}
      >
        {steps.map((name) => (
          <Stepper.Step
            key={name}
            label={t(`designs.aiConnection.step.${name}`)}
            description={t(`designs.aiConnection.step.${name}Description`)}
            allowStepSelect={false}
          />
        ))}
      </Stepper>
      <Alert
        color="blue"
        icon={<IconInfoCircle aria-hidden />}
        title={t('designs.aiConnection.dataNoticeTitle')}
      >
        {t('designs.aiConnection.dataNotice')}
      </Alert>
      <section
        ref={area}
        aria-label={t(
          isPending ? 'designs.aiConnection.loading.analyzing' : `designs.aiConnection.step.${stepName}`,
        )}
        tabIndex={-1}
        className="vostrel-ai-connection__step"
      >
        {step === 0 && (
          <AiConnectionSetup
            {...counts}
            projectId={projectId}
            form={form}
            onCancel={leave}
            onContinue={() => setStep(1)}
          />
        )}
        {step === 1 && (
          <AiConnectionConfirmation
            {...counts}
            model={form.getValues('model')}
            onBack={() => setStep(0)}
            onGenerate={generate}
          />
        )}
        {step === 2 && <AiConnectionRun createdCount={data?.createdCount} onBack={onBack} />}
      </section>
    </section>
  );
}
