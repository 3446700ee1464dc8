/*
 * Defines the typed values of an answer and the check they must pass before they are submitted.
 */
import { z } from 'zod';
import type { DiscoveryAnswer } from '../../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryInputField } from '../../../../shared/contracts/discovery/discovery-state.ts';

export type LocalInputs = NonNullable<DiscoveryAnswer['localInputs']>;

export const longestInput = 1000;

const Email = z.email();

/** Whether a value can be typed into a field on the device. */
export function isFitting({ required, type }: DiscoveryInputField, value: string): boolean {
  // Applies to optional fields too.
  if (value.length > longestInput || /[\0\n\r]/.test(value)) return false;
  if (required && !value.trim()) return false;
  // An empty value gets here only if the field is optional, so it skips the email check.
  return value === '' || type !== 'email' || Email.safeParse(value).success;
}
