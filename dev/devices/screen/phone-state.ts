/** What the phone shows and remembers, as the app itself describes it in `app/navigation.js`. */
export type PhoneState = {
  trail: { screen: string; about?: unknown; scrolled?: number }[];
  typed: Record<string, string>;
  kept: {
    isSignedIn: boolean;
    mayLocate: boolean | null;
    mayNotify?: boolean | null;
    hasTrip: boolean;
    alerts: boolean[];
  };
  /** What an iPhone shows above its apps: a question, or the mere banner of a notification. */
  above: 'question' | 'banner' | null;
  isOpen: boolean;
  isRestless: boolean;
};
