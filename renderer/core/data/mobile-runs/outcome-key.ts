import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { GENERATION_EXECUTION_KEYS } from '../scenario-authoring/message-keys.ts';

const keys: Partial<Record<string, MessageKey>> = {
  ...GENERATION_EXECUTION_KEYS,
  SKIPPED: 'runnerBatch.status.SKIPPED',
};

/** The word for the state or the verdict of a run, an attempt or a step. Without one nothing has been judged. */
export const outcomeKey = (code: string | null | undefined): MessageKey =>
  keys[code ?? 'NOT_EVALUATED'] ?? 'scenarioGeneration.execution.unknown';
