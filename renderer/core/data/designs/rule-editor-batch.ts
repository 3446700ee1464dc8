import { api } from '../service-calls.ts';
import type { MappingVersion } from '../version-tokens.ts';
import { type MappingSnapshot, writeMapping } from './mapping.ts';
import { useRuleMutation } from './rules.ts';

type RuleOperation = { description: string; ruleGroupId?: string | null } & (
  | { operation: 'create'; clientId: string }
  | { operation: 'update'; id: string }
);

type RuleEditorBatch = {
  idempotencyKey: string;
  expectedVersion: MappingVersion;
  /** Every saved rule is linked to these designs. */
  designIds?: string[];
  tempGroups: { clientId: string; title: string }[];
  rules: RuleOperation[];
};

/** What the rule editor holds; ids that begin with "temp-" name nothing stored yet. */
export type RuleEditorContent = Omit<RuleEditorBatch, 'tempGroups' | 'rules'> & {
  rules: { id: string; description: string; ruleGroupId?: string | null }[];
  tempGroups: { id: string; title: string }[];
};

export const saveRuleEditorBatch = (projectId: string, body: RuleEditorBatch) =>
  api.post(`/projects/${projectId}/rule-editor-batch`, body);

export function toRuleEditorBatch({ rules, tempGroups, ...rest }: RuleEditorContent): RuleEditorBatch {
  return {
    ...rest,
    tempGroups: tempGroups.map(({ id, title }) => ({ clientId: id, title })),
    rules: rules.map(({ id, description, ruleGroupId }) =>
      id.startsWith('temp-')
        ? { operation: 'create', clientId: id, description, ruleGroupId }
        : { operation: 'update', id, description, ruleGroupId },
    ),
  };
}

/** Saves the whole list of the rule editor in one go. */
export function useSaveRuleEditorBatch(projectId: string) {
  return useRuleMutation(
    async (content: RuleEditorContent, client) => {
      const ids = new Set(content.rules.map(({ id }) => id));
      const changed = ({ rules }: MappingSnapshot) => rules.filter(({ id }) => ids.has(id));
      const { expectedVersion: seen } = content;
      const reply = await writeMapping(client, projectId, seen, changed, (expectedVersion) =>
        saveRuleEditorBatch(projectId, toRuleEditorBatch({ ...content, expectedVersion })),
      );
      return reply.data;
    },
    () => 'rules.notification.save',
    projectId,
  );
}

/** Drop container of a group in the rule editor, or of the rules without one. */
export const ruleEditorContainerId = (groupId: string | null) =>
  `rule-editor-container:${groupId || 'ungrouped'}`;
