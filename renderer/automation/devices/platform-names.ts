import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

/** Brand names, which are the same in every language. */
export const platformNames: Record<MobilePlatform, string> = { android: 'Android', ios: 'iOS' };
