/** Whose data a desktop query shows; it starts every key, so that two sessions never share an entry. */
export type DesktopScope = { serverUrl: string; userId: string };

/** Desktop queries show the service's state as it is now and leave a failure to the screen and its retry. */
export const DESKTOP_QUERY_DEFAULTS = {
  retry: false,
  staleTime: 0,
  refetchOnWindowFocus: true,
  /** The HTTP client doesn't repeat its requests either. */
  meta: { failsAtOnce: true },
} as const;
