import { z } from 'zod';

/** Who is signed in, as the main process tells it to the page. */
export const DesktopSession = z.strictObject({
  userId: z.string(),
  email: z.string(),
  name: z.string(),
  expiresAt: z.string(),
});
export type DesktopSession = z.infer<typeof DesktopSession>;
