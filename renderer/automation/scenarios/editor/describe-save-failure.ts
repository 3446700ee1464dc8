import type { Language } from '../../../../shared/contracts/primitives.ts';
import { InspectorSaveUnavailableError } from '../../../core/data/mobile-runs/save-inspector-version.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { translate } from '../../../core/errors/translate.ts';

/** Elements that could not be found again on the device need another answer than a refusal of the service. */
export function describeSaveFailure(error: unknown, language: Language): string {
  const { message } = describeApiError(error, language);
  return error instanceof InspectorSaveUnavailableError
    ? translate('desktopInspector.validationFailed', message, language)
    : message;
}
