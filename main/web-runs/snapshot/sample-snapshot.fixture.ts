/*
 * Builds a complete run snapshot for tests from an origin and a list of actions, with every hash
 * computed from the very parts it covers. The test case has the single step `s1`, and all actions
 * are mapped to it, so the result passes the step check as long as there is at least one action.
 */
import type { WebAction } from '../../../shared/contracts/web-runs/web-script.ts';
import { contentHash } from './content-hash.ts';

/**
 * Fixed, since the time is part of the hashed content and tests compare the hash with a constant.
 */
const createdAt = '2026-01-01T00:00:00.000Z';

/**
 * The conditional type applies `Omit` to each kind of action separately. `Omit` on the whole union
 * would keep only the fields that all kinds share.
 */
type SampleStep = WebAction extends infer Action
  ? Action extends WebAction
    ? Omit<Action, 'id' | 'tcStepId'>
    : never
  : never;

/** What the service freezes for a run of these actions on a site. */
export function sampleSnapshot({
  origin,
  allowedOrigins = [origin],
  actions,
  limits = {},
}: {
  origin: string;
  allowedOrigins?: string[];
  actions: SampleStep[];
  limits?: { runTimeoutMs?: number; actionTimeoutMs?: number };
}) {
  const source = {
    schemaVersion: 1 as const,
    testCase: {
      id: 'tc1',
      projectId: 'p1',
      caseNumber: 1,
      creationSource: 'MANUAL',
      testCaseSectionId: null,
      title: 'Open the page',
      description: null,
      type: null,
      priority: null,
      version: null,
      status: null,
      references: null,
      preconditions: null,
      platform: ['WEB'],
      labels: [],
      displayOrder: 1,
      createdAt,
      updatedAt: createdAt,
      designLinks: [],
      steps: [
        {
          id: 's1',
          title: 'Open',
          descriptionHTML: null,
          expectedResultHTML: null,
          designId: null,
          status: 'READY' as const,
          displayOrder: 1,
          createdAt,
          updatedAt: createdAt,
          designLinks: [],
        },
      ],
    },
  };
  const environment = {
    schemaVersion: 1 as const,
    id: 'e1',
    version: 1,
    name: 'Local',
    kind: 'DEVELOPMENT' as const,
    baseUrl: origin,
    allowedOrigins,
  };
  // `maxActions` is at least 10 and grows with the list, so 12 actions give 12. `limits` comes
  // last and overrides the defaults. The actions are numbered `a1`, `a2` and so on.
  const definition = {
    schemaVersion: 1 as const,
    limits: {
      runTimeoutMs: 60_000,
      actionTimeoutMs: 5000,
      generationTimeoutMs: 60_000,
      maxActions: Math.max(10, actions.length),
      ...limits,
    },
    steps: actions.map((action, index): WebAction => ({ id: `a${index + 1}`, tcStepId: 's1', ...action })),
  };
  const snapshot = {
    schemaVersion: 1 as const,
    source,
    sourceHash: contentHash(source),
    result: { recordId: 'r1', status: 'PENDING' as const, statusVersion: 0, steps: [] },
    environment,
    environmentHash: contentHash(environment),
    script: {
      id: 'sc1',
      version: 1,
      definition,
      definitionHash: contentHash(definition),
      model: 'm',
      promptVersion: '1',
    },
  };
  // Covers the whole snapshot with the hashes inside it, so it has to be taken last; a later
  // change to any part makes it stale.
  return { snapshot, inputHash: contentHash(snapshot) };
}
