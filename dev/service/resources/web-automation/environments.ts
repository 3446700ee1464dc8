import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { contentHash } from '../../core/content-hash.ts';
import { refuse } from '../../core/refusal.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type { TestEnvironment } from '../../records/web-automation.ts';

/** Reads the same everywhere, member for member: desktops keep accounts under the hash of it. */
export function shownEnvironment(environment: TestEnvironment): WebEnvironment {
  const { id, version, name, kind, baseUrl, allowedOrigins } = environment;
  return { schemaVersion: 1, id, version, name, kind, baseUrl, allowedOrigins };
}

export const environmentHash = (environment: TestEnvironment) => contentHash(shownEnvironment(environment));

/** One that new scripts and runs may use. */
export function usableEnvironment(db: Records, project: Project, id: string): TestEnvironment {
  const environment = db.testEnvironments.get(id, project);
  return environment.disabled ? refuse(404, 'api.error.notFound') : environment;
}
