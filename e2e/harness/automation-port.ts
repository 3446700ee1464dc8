import { takePort } from '../../dev/test/take-port.ts';

const ports = new Map<string, number>();

/**
 * Where the automation server of a profile answers: each keeps its port, so that an application that is started again
 * meets what the last one left.
 */
export async function automationPortOf(profile: string): Promise<number> {
  const port = ports.get(profile) ?? (await takePort());
  ports.set(profile, port);
  return port;
}
