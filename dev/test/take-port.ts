import { createServer } from 'node:net';

/** Below the ports that systems give to whoever asks for any. */
const firstPort = 14_723;

/**
 * A port that stays free for what starts later and again, beside all tests that run at once. It is marked as taken by
 * holding the one before it for as long as this process runs.
 */
export async function takePort(): Promise<number> {
  for (let mark = firstPort; ; mark += 2) {
    const holder = createServer().unref();
    const isMine = await new Promise<boolean>((resolve) => {
      holder.once('error', () => resolve(false));
      holder.listen(mark, '127.0.0.1', () => resolve(true));
    });
    if (isMine) return mark + 1;
  }
}
