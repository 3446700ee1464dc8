import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

const defaultMs = 10_000;
/** The first session on a device installs helper apps there, which takes many times as long as any later one. */
export const firstSessionMs = 120_000;
/** On iOS a first session builds and signs its helper app before it begins. */
const longestMs = { ios: 300_000, android: 120_000 };

/** How long a session may take to begin. */
export function resolveSessionStartTimeout(value = defaultMs, platform: MobilePlatform = 'android'): number {
  if (!Number.isInteger(value) || value < 1 || value > longestMs[platform]) {
    throw new Error('INVALID_SESSION_START_TIMEOUT');
  }
  return value;
}
