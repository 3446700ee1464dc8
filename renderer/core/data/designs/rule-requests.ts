/*
 * Turns each write of rules and rule groups into one HTTP call, with the id in the path and the
 * rest in the body. Updates of a single record carry its `expectedUpdatedAt`, while deletions,
 * moves and reorders carry the `MappingVersion` of the whole mapping, and creations carry neither.
 * Nothing here touches the cache or shows errors; the hooks in rules.ts do that around these
 * calls.
 */
import { api } from '../service-calls.ts';
import type { MappingVersion, UpdatedAt } from '../version-tokens.ts';
import type { Rule, RuleGroup } from './rule-records.ts';

export type RuleCreateInput = {
  projectId: string;
  description: string;
  ruleGroupId?: string | null;
  idempotencyKey?: string;
};

export type RuleUpdatePayload = {
  description?: string;
  /**
   * Null and absent differ: null says that the rule has no group, while an absent field says
   * nothing about the group.
   */
  ruleGroupId?: string | null;
  expectedUpdatedAt: UpdatedAt;
};

export type RuleGroupCreateInput = { idempotencyKey: string; projectId: string; title: string };

export type RuleGroupUpdatePayload = { title?: string; expectedUpdatedAt: UpdatedAt };

export type Reorder = { ids: string[]; expectedVersion: MappingVersion };

export type RuleMove = {
  movedId: string;
  targetRuleGroupId: string | null;
  targetIndex: number;
  expectedVersion: MappingVersion;
};

/** "rules" deletes the group's rules and keeps it; "group" deletes the group and leaves its rules without one. */
export type GroupDeleteMode = 'rules' | 'group';

export const createRule = (body: RuleCreateInput) => api.post<Rule>('/rules', body);

export const updateRule = (id: string, body: RuleUpdatePayload & { projectId: string }) =>
  api.patch<Rule>(`/rules/${id}`, body);

/**
 * Checked against the mapping version and not the rule's own `updatedAt`, so a caller has to hand
 * over the version of the mapping, not of the record.
 */
export const deleteRule = (id: string, projectId: string, expectedVersion: MappingVersion) =>
  api.delete(`/rules/${id}`, { projectId, expectedVersion });

export const reorderRules = (body: Reorder & { projectId: string }) => api.post('/rules/reorder', body);

export const moveRule = (body: RuleMove & { projectId: string }) => api.post('/rules/move', body);

export const createRuleGroup = (body: RuleGroupCreateInput) => api.post<RuleGroup>('/rulegroups', body);

export const updateRuleGroup = (id: string, body: RuleGroupUpdatePayload & { projectId: string }) =>
  api.patch<RuleGroup>(`/rulegroups/${id}`, body);

export const deleteRuleGroup = (
  id: string,
  projectId: string,
  expectedVersion: MappingVersion,
  mode: GroupDeleteMode,
) => api.delete(`/rulegroups/${id}`, { projectId, expectedVersion, mode });

export const reorderRuleGroups = (body: Reorder & { projectId: string }) =>
  api.post('/rulegroups/reorder', body);
