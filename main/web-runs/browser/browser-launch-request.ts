import { z } from 'zod';
import { boundedText } from '../../../shared/contracts/primitives.ts';

export const BrowserChoice = z.union([
  /** The installed Google Chrome. */
  z.strictObject({ channel: z.literal('chrome') }),
  z.strictObject({ executablePath: boundedText(4096) }),
]);
export type BrowserChoice = z.infer<typeof BrowserChoice>;

/** How one run's browser shall start; it reaches the network through the run's proxy alone. */
export const BrowserLaunchRequest = z.strictObject({
  browser: BrowserChoice,
  timeoutMs: z.int().min(1).max(15_000),
  overallTimeoutMs: z.int().min(1000).max(1_800_000),
  proxy: z.strictObject({
    server: z.string().regex(/^http:\/\/127\.0\.0\.1:\d{1,5}\/?$/),
    username: boundedText(128),
    password: boundedText(256),
  }),
  /** Without one, the browser makes one of its own. */
  profile: boundedText(4096).optional(),
});
export type BrowserLaunchRequest = z.infer<typeof BrowserLaunchRequest>;
