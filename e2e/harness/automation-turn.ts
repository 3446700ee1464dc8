import { createServer } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

/** Whoever holds this port may use that of the automation server, which is the same for every application. */
const turnPort = 47_230;

/** Journeys that run the automation engine take turns; the next one begins when this one lets go or ends. */
export async function takeAutomationTurn(): Promise<() => void> {
  for (;;) {
    const turn = createServer();
    const isMine = await new Promise<boolean>((resolve) => {
      turn.once('error', () => resolve(false));
      turn.listen(turnPort, '127.0.0.1', () => resolve(true));
    });
    if (isMine) return () => turn.close();
    await wait(200);
  }
}
