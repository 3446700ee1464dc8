/*
 * Shows the question an exploration is waiting on in a modal and passes the user's reply on. A
 * reply comes either from the input form, as `CONTINUE` with the typed values, or from the answer
 * choices, as a bare action. Both go through `answer`, which hands them to `onAnswer` and closes
 * the modal only if that resolves to true. The button outside the modal opens it again after the
 * user has closed it.
 */
import { Button, Text, Title } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import type { InteractionAction } from '../../../../shared/contracts/discovery/discovery-interaction.ts';
import type { DiscoveryPreview } from '../../../../shared/contracts/discovery/discovery-preview.ts';
import type { DiscoveryQuestion } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { AnswerChoices } from './answer-choices.tsx';
import { InputForm } from './input-form.tsx';
import type { LocalInputs } from './local-input.ts';
import { QuestionCapture } from './question-capture.tsx';
import type { Answer } from './use-answer.ts';
import './question.css';
import { describeQuestion } from './describe-question.ts';

type Props = {
  question: DiscoveryQuestion;
  preview?: DiscoveryPreview | null;
  previewLoading?: boolean;
  disabled: boolean;
  /**
   * Whether the parent already has an answer under way. It blocks sending just as this dialog's
   * own submission does.
   */
  pending: boolean;
  /** Resolves to whether the answer was accepted. */
  onAnswer: (answer: Omit<Answer, 'question'>) => Promise<boolean>;
};

/**
 * When the question carries an `inputResult`, the text for it takes the place of the question's
 * own description as the reason shown.
 */
const resultKeys = { APPLIED: 'appDiscovery.input.applied', FAILED: 'appDiscovery.input.failed' } as const;

/** Explains why the exploration waits for its user, and takes the answer. Each question opens it by itself. */
export function DiscoveryQuestionDialog({ question, preview, previewLoading = false, ...props }: Props) {
  const { t, language } = useTranslation();
  const { disabled, pending, onAnswer } = props;
  // Opened after the first render, so that the dialog can return the focus to where it was.
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => setIsOpen(true), []);
  // A ref changes at once, while `isSubmitting` is only seen after the next render. Two quick
  // clicks would both pass a check of the state, but the second one finds the ref set.
  const isSending = useRef(false);
  const [isSubmitting, setIsSubmitting] = useState(false);
  // While this is true the modal can't be closed by its button, Escape or a click outside, so the
  // outcome of an answer stays visible.
  const isBusy = pending || isSubmitting;
  const isOnline = useOnlineStatus();

  const { interactionRef, category, deadlineAt, inputResult } = question;
  // Both lists may be absent from the question. The empty defaults let the length checks below
  // leave out the list and the form.
  const { inputFields = [], requiredInputs = [] } = question;
  const reason = inputResult ? t(resultKeys[inputResult]) : describeQuestion(t, question);

  async function answer(
    action: InteractionAction,
    inputs?: LocalInputs,
    onSent: () => void = () => {},
  ): Promise<void> {
    if (disabled || pending || isSending.current) return;
    isSending.current = true;
    setIsSubmitting(true);
    // Fields left empty are not sent: of the values 'a' and '', only the entry with 'a' remains,
    // and if none remains `localInputs` is undefined instead of an empty list. The filter keeps
    // the same objects, so blanking them further down also reaches those the form handed over.
    const given = inputs?.filter(({ value }) => value !== '') ?? [];
    const localInputs = given.length > 0 ? given : undefined;
    // A rejection counts as an answer that was not accepted. The steps below therefore run either
    // way: the values are blanked and the lock is released.
    const isTaken = await onAnswer({ action, localInputs, onSent }).catch(() => false);
    // What was typed may be a password, so it is removed once it was sent.
    for (const input of given) input.value = '';
    isSending.current = false;
    setIsSubmitting(false);
    // After a refusal the dialog stays open, so that the user can answer again.
    if (isTaken) setIsOpen(false);
  }

  return (
    <>
      <Button variant="default" size="xs" onClick={() => setIsOpen(true)}>
        {t('appDiscovery.input.open')}
      </Button>
      <AppModal
        opened={isOpen}
        onClose={() => !isBusy && setIsOpen(false)}
        title={t('appDiscovery.input.title')}
        size={760}
        withCloseButton={!isBusy}
        closeOnEscape={!isBusy}
        closeOnClickOutside={!isBusy}
      >
        <div className="vostrel-discovery-interaction__root">
          {/* The dialog may open while the user is typing. Here, keys do nothing. */}
          <div data-autofocus tabIndex={-1} className="vostrel-discovery-interaction__reason">
            <Title order={3} size="h5">
              {t('appDiscovery.wait.reasonTitle')}
            </Title>
            <Text size="sm" lang={writtenLanguage(reason)}>
              {reason}
            </Text>
          </div>
          <QuestionCapture question={question} preview={preview} isLoading={previewLoading} />
          <div className="vostrel-discovery-interaction__rest">
            {requiredInputs.length > 0 && (
              <div>
                <Title order={3} size="h5">
                  {t('appDiscovery.input.requiredInputs')}
                </Title>
                <ul className="vostrel-discovery-interaction__inputs">
                  {requiredInputs.map((input) => (
                    <li key={input} lang={writtenLanguage(input)}>
                      {input}
                    </li>
                  ))}
                </ul>
              </div>
            )}
            <div>
              <Text size="xs" c="dimmed">
                {t('appDiscovery.wait.repeatHelp')}
              </Text>
              <Text size="xs" c="dimmed">
                {t('appDiscovery.ui.waitingDeadline', { deadline: formatMoment(language, deadlineAt) })}
              </Text>
            </div>
            {inputFields.length > 0 ? (
              <InputForm
                interactionRef={interactionRef}
                fields={inputFields}
                disabled={disabled}
                isBusy={isBusy}
                onSubmit={(inputs, onSent) => void answer('CONTINUE', inputs, onSent)}
              />
            ) : (
              category === 'LOGIN' &&
              !inputResult && <Text size="sm">{t('appDiscovery.input.unmappedLogin')}</Text>
            )}
          </div>
          <AnswerChoices
            disabled={disabled || isBusy || !isOnline}
            onChoose={(action) => void answer(action)}
          />
        </div>
      </AppModal>
    </>
  );
}
