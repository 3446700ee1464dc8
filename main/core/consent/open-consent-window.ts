export type ConsentWindowOptions = {
  page: 'consent' | 'web-local-consent';
  channel: string;
  argument: string;
  details: Record<string, unknown>;
  signal?: AbortSignal;
  /** Must still hold when the user decides. */
  active: () => boolean;
};

/** Opens a window over the main window and answers the user's decision; without a window nobody approves. */
export type OpenConsentWindow = (options: ConsentWindowOptions) => Promise<boolean>;
