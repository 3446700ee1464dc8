import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

const defaultMs = 10_000;

/**
 * The first session on a device installs helper apps there, which takes many times as long as any later one. On iOS they
 * are built and signed before.
 */
export const firstSessionMs: Record<MobilePlatform, number> = { ios: 300_000, android: 120_000 };

/** The automation server ends a session by itself that has had no command for so long. */
export const idleSessionSeconds = 60;

/** By then a session is over whose client is gone; the last command may have gone on for a while. */
export const leftSessionMs = idleSessionSeconds * 1000 + 10_000;

/** How long a session may take to begin. */
export function resolveSessionStartTimeout(value = defaultMs, platform: MobilePlatform = 'android'): number {
  if (!Number.isInteger(value) || value < 1 || value > firstSessionMs[platform]) {
    throw new Error('INVALID_SESSION_START_TIMEOUT');
  }
  return value;
}
