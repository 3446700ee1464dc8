import type { Translate } from './use-translation.ts';

/** A step's error as the user reads it. For a secret that could not be typed, the error is a message key. */
export function secretMessageText(text: string, t: Translate): string {
  return text === 'desktopSecrets.missing' || text === 'desktopSecrets.unavailable' ? t(text) : text;
}
