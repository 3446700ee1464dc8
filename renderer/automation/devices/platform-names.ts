import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

/** As their makers write them, in every language. */
export const platformNames: Record<MobilePlatform, string> = { android: 'Android', ios: 'iOS' };
