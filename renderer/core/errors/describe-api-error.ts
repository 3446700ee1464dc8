import { isAxiosError } from 'axios';
import type { Language } from '../../../shared/contracts/primitives.ts';
import { translate } from './translate.ts';

type ErrorBody = { messageKey?: unknown; title?: unknown; message?: unknown };

/** What to tell the user about a failed request: by the service's message key, never by its raw error. */
export function describeApiError(error: unknown, language?: Language): { title: string; message: string } {
  const { messageKey, title, message } = readErrorBody(error);
  return {
    title: translate('common.error', textOr(title, '오류 발생'), language),
    message: translate(
      typeof messageKey === 'string' ? messageKey : 'api.error.default',
      textOr(message, '요청을 처리하는 중 문제가 발생했습니다.'),
      language,
    ),
  };
}

function readErrorBody(error: unknown): ErrorBody {
  const body = isAxiosError(error) ? error.response?.data : undefined;
  return typeof body === 'object' && body !== null ? body : {};
}

function textOr(value: unknown, fallback: string): string {
  return typeof value === 'string' && value !== '' ? value : fallback;
}
