import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Service, startService } from '../service/service.ts';

type DevelopmentService = Pick<Service, 'origin' | 'certificate' | 'stop'>;

/**
 * Starts the service with the data of earlier runs, at the same address as before: a stored session belongs to
 * one. A second start of the application finds the service of the first there.
 */
export async function developmentService(folder: string): Promise<DevelopmentService> {
  mkdirSync(folder, { recursive: true });
  const noteFile = join(folder, 'service.json');
  const known = existsSync(noteFile) ? (JSON.parse(readFileSync(noteFile, 'utf8')) as Service) : undefined;
  if (known && (await isRunning(known.origin))) return { ...known, stop: async () => {} };

  const service = await startService({
    port: known && Number(new URL(known.origin).port),
    database: join(folder, 'service.sqlite'),
    certificateFolder: folder,
  });
  service.control.stream('POST /api/projects/:projectId/ai-testcase-drafts', { pause: 1500 });
  const { origin, certificate } = service;
  const { cert, file } = certificate;
  writeFileSync(noteFile, JSON.stringify({ origin, certificate: { cert, file } }));
  return service;
}

async function isRunning(origin: string): Promise<boolean> {
  return fetch(`${origin}/desktop-auth?result=success`).then(
    ({ ok }) => ok,
    () => false,
  );
}
