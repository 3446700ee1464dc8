import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { Language } from '../../../../shared/contracts/primitives.ts';
import { InspectorSaveUnavailableError } from '../../../core/data/mobile-runs/save-inspector-version.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { translate } from '../../../core/errors/translate.ts';

/** Says why a scenario was not saved or tried, also when the service had no part in it. */
export function describeSaveFailure(error: unknown, language: Language): string {
  const { message } = describeApiError(error, language);
  const say = (key: MessageKey) => translate(key, message, language);
  if (error instanceof InspectorSaveUnavailableError) return say('desktopInspector.validationFailed');
  if (error instanceof Error && error.message === 'WORKER_BUSY') return say('desktopRun.workerBusy');
  return message;
}
