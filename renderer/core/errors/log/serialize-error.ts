import { redacted, redactText } from './redact-text.ts';

/** Named settings of a build; the desktop's pages are built with none of them. */
export type BuildSettings = Partial<
  Record<'APP_ENV' | 'VERCEL_ENV' | 'VERCEL_GIT_COMMIT_SHA' | 'VERCEL_REGION', string>
>;

type SerializedError = {
  name: string;
  message: string;
  code?: string;
  databaseFailureKind?: string;
  digest?: string;
  status?: number;
  stack?: string;
};

const databaseFailures = new Map<unknown, string>([
  ['P1008', 'database_operation_timeout'],
  ['P2024', 'connection_pool_timeout'],
  ['P2034', 'transaction_write_conflict'],
]);
const timedOut =
  /expired transaction|timeout for this transaction|timed out|unable to start a transaction in the given time/i;

/** Names the kind of failure when the error comes from the service's database. */
export function classifyDatabaseError(error: unknown): string | undefined {
  if (!(error instanceof Error)) return undefined;
  const { code, meta } = error as Error & { code?: unknown; meta?: { error?: unknown } | null };
  if (code !== 'P2028') return databaseFailures.get(code);
  const detail = typeof meta?.error === 'string' ? meta.error : '';
  return timedOut.test(`${error.message} ${detail}`)
    ? 'interactive_transaction_timeout'
    : 'transaction_api_error';
}

/** An error as it may be logged. Its message can quote what a user typed, so only developers see it. */
export function serializeError(error: unknown, settings: BuildSettings): SerializedError {
  const isDevelopment = settings.APP_ENV?.trim().toLowerCase() === 'development';
  const describe = (message: string) => (isDevelopment ? redactText(message) : redacted);
  if (!(error instanceof Error)) return { name: 'NonError', message: describe(String(error)) };

  const { code, digest, status } = error as Error & Record<'code' | 'digest' | 'status', unknown>;
  return {
    name: redactText(error.name),
    message: describe(error.message),
    code: typeof code === 'string' ? redactText(code) : undefined,
    databaseFailureKind: classifyDatabaseError(error),
    digest: typeof digest === 'string' ? redactText(digest) : undefined,
    status: isHttpStatus(status) ? status : undefined,
    stack: isDevelopment && error.stack ? redactText(error.stack) : undefined,
  };
}

function isHttpStatus(status: unknown): status is number {
  return Number.isInteger(status) && Number(status) >= 100 && Number(status) <= 599;
}
