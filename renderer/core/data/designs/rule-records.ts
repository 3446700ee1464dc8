/*
 * Shapes of stored rules and groups; `ruleGroupId` ties a rule to its group, and null means it has
 * none.
 */
import type { UpdatedAt } from '../version-tokens.ts';

/** One requirement sentence of a project. */
export type Rule = {
  id: string;
  description: string;
  ruleGroupId: string | null;
  displayOrder: number;
  updatedAt: UpdatedAt;
};

export type RuleGroup = { id: string; title: string; displayOrder: number; updatedAt: UpdatedAt };
