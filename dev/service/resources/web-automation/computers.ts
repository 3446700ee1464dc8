import type { IncomingHttpHeaders } from 'node:http';
import { Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { refuse } from '../../core/refusal.ts';
import type { User } from '../../records/people.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type { LocalTarget, StoredWebRun } from '../../records/web-automation.ts';

const unproven = 'api.error.webRun.nativeRequired';

/** What a request of a desktop's main process carries besides its user's token. */
type Computer = { db: Records; headers: IncomingHttpHeaders };

/** The installation under this id; the first call binds the id to its secret. */
export function provenTarget({ db, headers }: Computer, id: string): LocalTarget {
  const proof = Sha256Hex.safeParse(headers['x-vostrel-target-proof']).data;
  if (!proof) return refuse(403, unproven);
  const target = db.localTargets.find(id) ?? db.localTargets.add({ id, proof });
  return target.proof === proof ? target : refuse(403, unproven);
}

/** Only this user's registered computer may run the project's tests. */
export function mustBeAgentOf({ db, headers }: Computer, user: User, project: Project): void {
  const token = String(headers['x-vostrel-agent-token'] ?? '');
  const agent = db.agents.where({ token, userId: user.id }).first();
  if (agent?.revoked) refuse(403, 'api.error.mobileAgent.revoked');
  if (!agent?.allowedProjects.includes(project.id)) refuse(403, unproven);
}

/** The run, for the computer that claimed it. */
export function claimedRun(computer: Computer, user: User, project: Project, id: string): StoredWebRun {
  mustBeAgentOf(computer, user, project);
  const run = computer.db.webRuns.get(id, project);
  provenTarget(computer, run.localTargetId);
  const isProven = run.executionToken && run.executionToken === computer.headers['x-vostrel-run-proof'];
  return isProven ? run : refuse(403, 'api.error.webRun.stopped');
}
