/** Fires with the first of the signals, and with its reason. */
export function joinSignals(...signals: (AbortSignal | undefined)[]): AbortSignal {
  return AbortSignal.any(signals.filter((signal) => signal !== undefined));
}

/**
 * Fires by itself after a time. Whoever receives its reason can tell it from a user's stop.
 * `AbortSignal.timeout` would do the same, but Node never frees one whose joined signal is joined again.
 */
export function timeLimit(ms: number): AbortSignal {
  const controller = new AbortController();
  setTimeout(
    () => controller.abort(new DOMException('The time limit was reached', 'TimeoutError')),
    ms,
  ).unref();
  return controller.signal;
}

export function isTimeLimit(reason: unknown): boolean {
  return reason instanceof DOMException && reason.name === 'TimeoutError';
}
