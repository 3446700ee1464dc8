import { z } from 'zod';
import type { DesktopAuth } from '../auth/desktop-auth.ts';

type Auth = Pick<DesktopAuth, 'requestApi'>;

const base = '/api/mobile-automation';
const ended = ['COMPLETED', 'ERROR', 'TIMED_OUT', 'CANCELLED'];

const Reply = z.object({ data: z.unknown() });
const Devices = z.array(z.object({ id: z.string() }));
const Runs = z.array(z.object({ id: z.string(), status: z.string() }));
const Run = z.object({ targetDeviceId: z.string() });

/** Whether the service has a run for a device of this agent that waits or goes on, in any of these projects. */
export async function hasOpenRuns(
  auth: Auth,
  agentId: string,
  projectIds: readonly string[],
): Promise<boolean> {
  const devices = await read(auth, `agents/devices?agentId=${encodeURIComponent(agentId)}`, Devices);
  const own = new Set(devices?.map(({ id }) => id));
  if (own.size === 0) return false;
  // One request after the other, as the pages need theirs meanwhile.
  for (const projectId of projectIds) {
    const runs = await read(auth, `runs?projectId=${encodeURIComponent(projectId)}`, Runs);
    for (const { id, status } of runs ?? []) {
      const run = ended.includes(status)
        ? undefined
        : await read(auth, `runs/${encodeURIComponent(id)}`, Run);
      if (run && own.has(run.targetDeviceId)) return true;
    }
  }
  return false;
}

/** Undefined for what the user may not see any more: nothing of his can wait there. */
async function read<Schema extends z.ZodType>(
  auth: Auth,
  path: string,
  schema: Schema,
): Promise<z.infer<Schema> | undefined> {
  const { status, data } = await auth.requestApi({ path: `${base}/${path}` });
  if (status === 403 || status === 404) return undefined;
  if (status !== 200) throw new Error(`The service answered ${status}`);
  return schema.parse(Reply.parse(data).data);
}
