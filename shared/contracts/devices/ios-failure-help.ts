import { IosSessionFailureCode } from './ios-session-failure.ts';

/** The texts that explain why an iOS session failed and what helps; null for any other value. */
export function iosFailureHelpKeys(value: unknown) {
  const { data: code } = IosSessionFailureCode.safeParse(value);
  if (!code) return null;
  return {
    code,
    reason: `iosSessionFailure.${code}.reason`,
    help: `iosSessionFailure.${code}.help`,
  } as const;
}
