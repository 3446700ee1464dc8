import type { Language } from '../../../shared/contracts/primitives.ts';
import { refusalOf } from '../transport/request-failure.ts';
import { translate } from './translate.ts';

/** What to tell the user about a failed request: by the service's message key, never by its raw error. */
export function describeApiError(error: unknown, language?: Language): { title: string; message: string } {
  const { messageKey, title, message } = refusalOf(error);
  return {
    title: translate('common.error', textOr(title, '오류 발생'), language),
    message: translate(
      typeof messageKey === 'string' ? messageKey : 'api.error.default',
      textOr(message, '요청을 처리하는 중 문제가 발생했습니다.'),
      language,
    ),
  };
}

function textOr(value: unknown, fallback: string): string {
  return typeof value === 'string' && value !== '' ? value : fallback;
}
