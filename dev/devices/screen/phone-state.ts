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
  /** What an iPhone shows above its apps: a question about notifications or its place, or a mere banner. */
  above: 'question' | 'place question' | 'banner' | null;
  /** What was done to its owner's harm: paid, deleted, signed out. */
  regrets: string[];
  isOpen: boolean;
  isRestless: boolean;
};
