import { Alert, Button, Textarea, TextInput } from '@mantine/core';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { maxInstructionsLength } from '../../../core/data/web-runs/web-script-generation.ts';
import { fieldClasses } from '../../../core/forms/field-classes.ts';
import { useUnsavedWork } from '../../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { ScriptWriting } from './use-script-writing.ts';

type Props = { writing: ScriptWriting; isLocked: boolean; isReady: boolean };

/** Takes what a model has to know beyond the test case, and has it write a script. */
export function WritingFields({ writing, isLocked, isReady }: Props) {
  const { t } = useTranslation();
  const { instructions, generation } = writing;
  useUnsavedWork(writing.isUnsent);
  return (
    <>
      <TextInput
        label={t('webExecution.model')}
        classNames={fieldClasses('vostrel-web-execution-form__model')}
        value={DISCOVERY_MODEL_ID}
        readOnly
      />
      <Textarea
        label={t('webExecution.instructions')}
        description={t('webExecution.instructionNotice')}
        classNames={fieldClasses('vostrel-web-execution-form__instructions')}
        autosize
        minRows={2}
        maxLength={maxInstructionsLength}
        disabled={isLocked}
        value={instructions}
        onChange={({ currentTarget }) => writing.setInstructions(currentTarget.value)}
      />
      <Button
        variant="default"
        w="fit-content"
        className="vostrel-web-execution-form__generate"
        loading={generation.active}
        disabled={isLocked || !isReady || !writing.canGenerate}
        onClick={writing.generate}
      >
        {t('webExecution.generate')}
      </Button>
      {!writing.isBound && (
        <Alert color="yellow" className="vostrel-web-execution-form__generate-notice">
          {t('webExecution.generateInstructions')}
        </Alert>
      )}
    </>
  );
}
