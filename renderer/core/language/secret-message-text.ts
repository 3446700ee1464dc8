import type { Translate } from './use-translation.ts';

/** A step's error as the user reads it: a secret that could not be typed is reported as the key of its text. */
export function secretMessageText(text: string, t: Translate): string {
  return text === 'desktopSecrets.missing' || text === 'desktopSecrets.unavailable' ? t(text) : text;
}
