import { describe, expect, it } from 'vitest';
import type { z } from 'zod';

export type Changes = Record<string, unknown>;

/** A record that is valid as it is, and what becomes of it with some fields changed. */
export type Relation = {
  schema: z.ZodType;
  record: Changes;
  accepts?: Record<string, Changes>;
  refuses: Record<string, Changes>;
};

/** Tests the rules between the fields of records, one table for many records. */
export function describeRelations(relations: Record<string, Relation>): void {
  describe.each(Object.entries(relations))('%s', (_name, { schema, record, accepts = {}, refuses }) => {
    const parse = (changes: Changes) => schema.safeParse({ ...record, ...changes });

    it.each(Object.entries({ 'its plain form': {}, ...accepts }))('accepts %s', (_case, changes) => {
      expect(parse(changes).error?.issues).toBeUndefined();
    });

    // A rule's own issue; any other would mean that the case is wrong in itself.
    it.each(Object.entries(refuses))('refuses %s', (_case, changes) => {
      expect(parse(changes).error?.issues).toMatchObject([{ code: 'custom' }]);
    });
  });
}

export const uuid = '0d9c1a52-6b1e-4f0a-9f52-3d1b7f6f0c11';
export const hash = 'a'.repeat(64);
export const time = '2026-03-01T09:00:00Z';

export const interaction = {
  interactionRef: uuid,
  executionEpoch: 2,
  version: 1,
  status: 'PENDING',
  category: 'LOGIN',
  prompt: 'Sign in, please',
  promptKey: null,
  deadlineAt: time,
};

export const run = {
  runId: 'run',
  projectId: 'project',
  serverTime: time,
  version: 5,
  executionEpoch: 2,
  status: 'PREPARING',
  lastEventSequence: 9,
  isOwner: true,
  selectedModel: 'model',
  platform: 'ANDROID',
  packageSnapshot: 'com.example.shop',
  counts: { screens: 0, actions: 0, modelCalls: 0, decisionCalls: 0, assetCalls: 0, activeMs: 0 },
  createdAt: time,
  completedAt: null,
  completionReason: null,
  errorCode: null,
  interaction: null,
};
