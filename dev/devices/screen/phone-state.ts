/** What the phone shows and remembers, as the app itself describes it in `app/navigation.js`. */
export type PhoneState = {
  trail: { screen: string; about?: unknown; scrolled?: number }[];
  typed: Record<string, string>;
  kept: { isSignedIn: boolean; mayLocate: boolean | null; hasTrip: boolean; alerts: boolean[] };
  isOpen: boolean;
  isRestless: boolean;
};
