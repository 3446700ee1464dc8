/** An app that a project's mobile tests run on. */
export type MobileApp = {
  id: string;
  projectId: string;
  name: string;
  platform: 'ANDROID' | 'IOS';
  /** The Android package or the iOS bundle. */
  appIdentifier: string;
  launchActivity?: string | null;
  updatedAt: string;
};
