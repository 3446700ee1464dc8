declare module 'axios' {
  interface AxiosRequestConfig<D> {
    /** Never repeats the request, whatever the failure. */
    skipRetry?: boolean;
    retryCount?: number;
    retryStartedAt?: number;
    /** Called with each failure after which the request is sent again. */
    onFailedAttempt?: (error: unknown) => void;
    /** Receives the whole text that a streamed reply has brought so far. */
    onTextProgress?: (text: string) => void;
  }
}

/** Repeats a name for each value of a list and keeps empty texts, as the gateway takes a query in this form only. */
export function writeQuery(params: Record<string, unknown>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(params)) {
    for (const item of Array.isArray(value) ? value : [value]) {
      if (item !== undefined && item !== null) query.append(name, String(item));
    }
  }
  return query.toString();
}
