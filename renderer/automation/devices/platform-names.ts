import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

/** Brand names, which are the same in every language. */
export const platformNames: Record<MobilePlatform, string> = { android: 'Android', ios: 'iOS' };

const names: Partial<Record<string, string>> = platformNames;

/** The name of a platform as the service writes it, in capitals or not. */
export const platformNameOf = (platform: string) => names[platform.toLowerCase()] ?? platform;
