import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Service, startService } from '../service/service.ts';
import { startTestedSite } from '../tested-site/site.ts';

type DevelopmentService = Pick<Service, 'origin' | 'certificate' | 'stop'> & {
  testedSite: string;
  /** Absent where it is another application's service. */
  control?: Service['control'];
};

/**
 * Starts the service with the data of earlier runs, and the site that its web tests run on. Both get the addresses that
 * they had before, as a stored session and a test environment belong to one. An application that is started beside
 * another uses that one's service.
 */
export async function developmentService(folder: string): Promise<DevelopmentService> {
  mkdirSync(folder, { recursive: true });
  const noteFile = join(folder, 'service.json');
  const known = existsSync(noteFile)
    ? (JSON.parse(readFileSync(noteFile, 'utf8')) as DevelopmentService)
    : undefined;
  if (known && (await isRunning(known.origin))) return { ...known, stop: async () => {} };

  const site = await startTestedSite({ port: portOf(known?.testedSite) });
  const testedSite = site.origin;
  const service = await startService({
    port: portOf(known?.origin),
    testedSite,
    database: join(folder, 'service.sqlite'),
    certificateFolder: folder,
  });
  service.control.stream('POST /api/projects/:projectId/ai-testcase-drafts', { pause: 1500 });
  const exploration = '/api/mobile-automation/agents/discovery-runs/:runId';
  service.control.holdReply(`POST ${exploration}/decisions`, 1500);
  service.control.holdReply(`POST ${exploration}/asset-batches`, 3000);
  const { origin, certificate } = service;
  const { cert, file } = certificate;
  writeFileSync(noteFile, JSON.stringify({ origin, testedSite, certificate: { cert, file } }));
  return {
    origin,
    control: service.control,
    certificate,
    testedSite,
    stop: async () => void (await Promise.all([service.stop(), site.stop()])),
  };
}

const portOf = (origin: string | undefined) => (origin ? Number(new URL(origin).port) : undefined);

async function isRunning(origin: string): Promise<boolean> {
  return fetch(`${origin}/desktop-auth?result=success`).then(
    ({ ok }) => ok,
    () => false,
  );
}
