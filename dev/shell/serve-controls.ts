import { type Controls, controls } from './controls.ts';

/** One use of a control, and what came of it. */
export type ControlCall = { id: number; control: keyof Controls; values: unknown[] };
export type ControlReply = { id: number; value?: unknown; error?: string };

/** Told to whoever started the application, as it goes on regardless. */
export type UnhandledRejection = { rejection: string };

/** Lets the process that started this one use the controls; the application ends with it. */
export function serveControls(): void {
  if (process.send === undefined) return;
  process.on('message', async ({ id, control, values }: ControlCall) => {
    const use = controls[control] as (...values: unknown[]) => unknown;
    const reply = await Promise.resolve()
      .then(() => use(...values))
      .then((value): ControlReply => ({ id, value }))
      .catch((error: Error): ControlReply => ({ id, error: error.message }));
    // Whoever asked may have ended meanwhile.
    if (process.connected) process.send?.(reply);
  });
  process.on('disconnect', () => controls.terminate());
  process.channel?.unref();
}
