import { createServer } from 'node:net';

/** Below the ports that systems give to whoever asks for any. */
const firstPort = 14_723;
const ports = new Map<string, number>();

/**
 * Where the automation server of a profile answers: each has a port of its own, so that journeys run side by side, and
 * keeps it, so that an application that is started again meets what the last one left.
 */
export async function automationPortOf(profile: string): Promise<number> {
  const port = ports.get(profile) ?? (await takePort());
  ports.set(profile, port);
  return port;
}

/** Marks its port as taken by holding the one before it for as long as this process runs. */
async function takePort(): Promise<number> {
  for (let mark = firstPort; ; mark += 2) {
    const holder = createServer().unref();
    const isMine = await new Promise<boolean>((resolve) => {
      holder.once('error', () => resolve(false));
      holder.listen(mark, '127.0.0.1', () => resolve(true));
    });
    if (isMine) return mark + 1;
  }
}
