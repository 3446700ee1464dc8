/*
 * Turns a pairing into the figures that the dialog shows: time left and upload progress.
 */
import type { FigmaPluginPairing } from '../../core/data/designs/figma-plugin.ts';

/** Seconds until the code, or the upload that followed it, is no longer accepted. */
export function secondsLeft(pairing: FigmaPluginPairing | undefined, now: number): number {
  if (!pairing) return 0;
  const { status, expiresAt, sessionExpiresAt } = pairing;
  const end = status === 'ISSUED' ? expiresAt : (sessionExpiresAt ?? expiresAt);
  // Rounded up, so 1500 ms give 2 and zero appears only at the end.
  return Math.max(0, Math.ceil((Date.parse(end) - now) / 1000));
}

/**
 * 125 gives 2:05, and 3600 gives 60:00.
 */
export const formatCountdown = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/**
 * Failures count as handled: 6 completed and 2 failed of 10 give 80.
 */
export function uploadFigures({ batch }: FigmaPluginPairing) {
  const { totalCount: total = 0, completedCount: completed = 0, failedCount: failed = 0 } = batch ?? {};
  return { total, completed, failed, share: total > 0 ? ((completed + failed) / total) * 100 : 0 };
}
