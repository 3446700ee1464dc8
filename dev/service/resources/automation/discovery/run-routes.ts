/*
 * Holds the common frame of the discovery routes: paths, access rights, finding the run and
 * answering repeated commands. `agentStep` wraps each step of a computer, checking the run's agent
 * and project before the work and the reply's shape after it. `runOf` and `ownRun` do the lookup
 * for users. `onlyOnce` keeps a receipt per run and key, so that a command sent twice acts once.
 */
import { isDeepStrictEqual } from 'node:util';
import type { z } from 'zod';
import { type PathParams, post, type Route } from '../../../core/routes.ts';
import type { ServiceContext } from '../../../core/service-context.ts';
import type { Agent } from '../../../records/agents.ts';
import type { DiscoveryRun } from '../../../records/discovery.ts';
import type { Project } from '../../../records/projects.ts';
import { asDiscoveryRefusal, refuseDiscovery } from './refuse-discovery.ts';
import { currentFields } from './run-state.ts';

export const projectPath = '/api/projects/:projectId/app-discovery';
const agentPath = '/api/mobile-automation/agents/discovery-runs/:runId';

export const reading = { right: 'read', refusal: asDiscoveryRefusal } as const;
export const writing = { right: 'write', refusal: asDiscoveryRefusal } as const;

export type AgentCall<Body, Params = unknown> = ServiceContext & {
  agent: Agent;
  run: DiscoveryRun;
  params: Params;
  body: Body;
};

/** A step of the computer that explores: for its own runs alone, and never answered against the contract. */
export function agentStep<Step extends string, Body, Reply extends z.ZodType>(
  step: Step,
  body: z.ZodType<Body>,
  reply: Reply,
  work: (call: AgentCall<Body, PathParams<`/${Step}`>>) => z.output<Reply>,
): Route {
  return post(`${agentPath}/${step}`, { caller: 'agent', body, refusal: asDiscoveryRefusal }, (call) => {
    const { agent, params } = call;
    const run = call.db.discoveryRuns.find((params as { runId: string }).runId);
    // A missing run and the run of another agent give the same refusal.
    if (run?.agentId !== agent.id) return refuseDiscovery('RUN_NOT_FOUND');
    // Checked at each step, not just at the start, so taking a project from an agent also stops
    // its runs already under way.
    if (!agent.allowedProjects.includes(run.projectId)) refuseDiscovery('FORBIDDEN');
    // `run` is read once, before the work, so a step that moves it must go on with the record
    // returned to it.
    return reply.parse(work({ ...call, params: params as never, run }));
  });
}

/** The run that a member of its project asks for. */
export function runOf({ db }: Pick<ServiceContext, 'db'>, project: Project, id: string): DiscoveryRun {
  const run = db.discoveryRuns.find(id);
  return run?.projectId === project.id ? run : refuseDiscovery('RUN_NOT_FOUND');
}

/**
 * Stricter than `runOf`: a member of the project may know of the run, hence `FORBIDDEN` and not
 * `RUN_NOT_FOUND`, but only its owner may act on it.
 */
export function ownRun(
  context: Pick<ServiceContext, 'db'>,
  project: Project,
  user: { id: string },
  id: string,
) {
  const run = runOf(context, project, id);
  return run.userId === user.id ? run : refuseDiscovery('FORBIDDEN');
}

/**
 * Does a command once. When it comes again it gets its first answer, with the run as it stands now, and
 * moves nothing.
 */
export function onlyOnce<Reply extends object>(
  { db, clock }: Pick<ServiceContext, 'db' | 'clock'>,
  run: DiscoveryRun,
  key: string,
  content: unknown,
  work: () => Reply,
): Reply {
  const owner = run.id;
  const receipt = db.receipts.where({ owner, key }).first();
  if (!receipt) {
    // The receipt is added after the work. A refusal thrown inside leaves none, and the command
    // may be sent again under the same key.
    const data = work();
    db.receipts.add({ owner, key, content, status: 200, data });
    return data;
  }
  // The same key with different content is a different command and gets no stored answer.
  if (!isDeepStrictEqual(receipt.content, content)) refuseDiscovery('VERSION_CONFLICT');
  // `replayed` must follow the spread, since `currentFields` sets it to false.
  const present = {
    ...currentFields(run),
    replayed: true,
    serverTime: clock.iso(),
    dispatchGranted: false,
  };
  const stored = Object.entries(receipt.data as Reply);
  // Only names that the first answer had are refreshed. If it said `acceptedRunVersion` 8 and
  // `currentRunVersion` 8 and the run is now at 10, the repeat says 8 and 10. The `??` lets false
  // through, so `dispatchGranted` turns false on a repeat.
  return Object.fromEntries(
    stored.map(([name, value]) => [name, present[name as keyof typeof present] ?? value]),
  ) as Reply;
}
