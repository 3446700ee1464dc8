import { z } from 'zod';

/** A screen of an Android app; one that begins with a dot lies in the app's own package. */
export const AndroidActivity = z
  .string()
  .max(200)
  .regex(/^\.?[A-Za-z_$][\w$]*(?:\.[A-Za-z_$][\w$]*)*$/, 'Invalid Android launch activity');
