import { useState } from 'react';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { useWebGenerationSetup } from '../../../core/data/web-runs/use-web-script-generations.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useKeptWork, useLastingWork } from '../../../core/session/kept-work.ts';
import { useWebScriptGenerationProgress } from '../generation/use-web-script-generation-progress.ts';
import type { WebRunChoice } from './use-web-run-choice.ts';

type Place = { projectId: string; recordId: string; opened: boolean; canStart: boolean };

type SentInstructions = { key: string | undefined; text: string };

/** Has a model write a script for the chosen environment, and chooses it once it is there. */
export function useScriptWriting({ projectId, recordId, opened, canStart }: Place, choice: WebRunChoice) {
  const { language } = useTranslation();
  const { setup, environment, script } = choice;
  const { testCaseId = '', canExecute = false, scripts = [] } = setup.data ?? {};
  const environmentId = environment?.id ?? '';
  const isAllowed = opened && canStart && canExecute;
  const source = useWebGenerationSetup(projectId, testCaseId, environmentId, isAllowed);
  const canCancel = canExecute && !setup.isError;
  const generation = useWebScriptGenerationProgress({ projectId, recordId, testCaseId, opened, canCancel });
  const { pointer, receipt } = generation;

  // While a script is written, the dialog closes without a question, and the generation may still come to nothing.
  const sent: SentInstructions | undefined = useLastingWork(
    `web script ${recordId}`,
    (): SentInstructions => ({
      key: generation.active ? pointer?.idempotencyKey : undefined,
      text: generation.active ? instructions : '',
    }),
    () => false,
  );
  const typed: string | undefined = useKeptWork(
    `web script instructions ${recordId}`,
    (): string | undefined => (isUnsent ? instructions : undefined),
  );
  const [instructions, setInstructions] = useState(typed ?? sent?.text ?? '');
  const originInstructions =
    generation.originInstructions ?? (sent && sent.key === pointer?.idempotencyKey ? sent.text : '');

  const [followedKey, setFollowedKey] = useState('');
  const [adopted, setAdopted] = useState({ key: '', scriptId: '', instructions: '' });
  const isKnown = generation.ready || generation.error !== null;
  if (isKnown && !pointer) choice.chooseUsual(instructions.trim() === '');
  if (pointer && pointer.idempotencyKey !== followedKey) {
    const { environmentId } = pointer;
    if (choice.environments.some(({ id }) => id === environmentId)) {
      setFollowedKey(pointer.idempotencyKey);
      choice.chooseEnvironment(environmentId);
    }
  }
  const isWritten = receipt?.status === 'REVIEW_REQUIRED' && !pointer?.cancelRequested;
  const written = isWritten ? scripts.find(({ id }) => id === receipt.scriptId) : undefined;
  if (pointer && written && pointer.idempotencyKey !== adopted.key) {
    setAdopted({ key: pointer.idempotencyKey, scriptId: written.id, instructions: originInstructions });
    choice.chooseScript(written.id);
  }

  const isBound =
    instructions.trim() === '' ||
    (adopted.key === pointer?.idempotencyKey &&
      adopted.scriptId === script?.id &&
      adopted.instructions === instructions);
  const isUnsent = !isBound && !generation.active;

  function generate() {
    if (!source.data || !environment) return;
    void generation.start({
      testCaseId,
      environmentId,
      model: DISCOVERY_MODEL_ID,
      expectedSourceHash: source.data.sourceHash,
      expectedEnvironmentHash: source.data.environmentHash,
      instructions,
      locale: language,
      credentialFields: choice.fields,
    });
  }

  return {
    ...{ generation, source, canCancel, instructions, setInstructions, generate },
    /** The chosen script follows the typed instructions, or there are none. */
    isBound,
    /** The typed instructions would be lost with the dialog. */
    isUnsent,
    canGenerate:
      generation.ready &&
      environment !== undefined &&
      !source.isError &&
      source.data?.models.includes(DISCOVERY_MODEL_ID) === true,
  };
}

export type ScriptWriting = ReturnType<typeof useScriptWriting>;
