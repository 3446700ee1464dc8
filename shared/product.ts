/** What makes this build the product it is; whoever rebrands or rehosts the application starts here. */
export const product = {
  name: 'Vostrel',
  bundleId: 'com.kembry.vostrel.desktop',
  /** First part of every session, agent and login token. */
  tokenPrefix: 'vst',
  /** Used when neither the environment, nor a stored session, nor the package description names a server. */
  defaultServerOrigin: 'https://app.vostrel.example',
  /** Preview deployments live below this domain and are never used as a server. */
  previewHostingDomain: 'preview-hosting.example',
  /** A former deployment that stored identities may still name; it means the default origin. */
  legacyServerOrigin: 'https://vostrel.preview-hosting.example',
} as const;
