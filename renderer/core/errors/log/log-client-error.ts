import { redactText } from './redact-text.ts';
import { sanitizeLogValue } from './sanitize-log-value.ts';
import { type BuildSettings, serializeError } from './serialize-error.ts';

type ClientLogRecord = {
  timestamp: string;
  level: 'error';
  service: 'vostrel-web';
  environment: string;
  event: string;
  release?: string;
  region?: string;
  data: unknown;
};

const settings = import.meta.env as BuildSettings;

/** Writes one failure to the page's console as a line of JSON without secrets. */
export function logClientError(event: string, error: unknown, data: Record<string, unknown> = {}): void {
  const content = { ...data, error: withoutGaps(serializeError(error, settings)) };
  const record: ClientLogRecord = {
    timestamp: new Date().toISOString(),
    level: 'error',
    service: 'vostrel-web',
    environment: settings.APP_ENV?.trim() || settings.VERCEL_ENV?.trim() || 'unknown',
    event: redactText(event),
    release: settings.VERCEL_GIT_COMMIT_SHA?.slice(0, 12) || undefined,
    region: settings.VERCEL_REGION?.trim() || undefined,
    data: sanitizeLogValue(content, 'data', 0, new Set()),
  };
  console.error(JSON.stringify(record));
}

/** The sanitiser writes an absent value as null, which would read as a field that the error had. */
function withoutGaps<Fields extends object>(fields: Fields): Partial<Fields> {
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined),
  ) as Partial<Fields>;
}
