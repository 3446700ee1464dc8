import { useRef } from 'react';
import { useRepeatableCreate } from '../repeatable-create.ts';
import { api } from '../service-calls.ts';
import type { MappingVersion } from '../version-tokens.ts';
import { takeTurn } from '../writes/turns.ts';
import { sendWithVersion } from '../writes/write-as-seen.ts';
import { mappingSnapshotKey } from './design-keys.ts';
import { type MappingSnapshot, mappingFamily, mappingWrite } from './mapping.ts';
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

type Content = Omit<RuleEditorBatch, 'idempotencyKey' | 'expectedVersion'>;

/** What the rule editor holds; ids that begin with "temp-" name nothing stored yet. */
export type RuleEditorContent = Pick<RuleEditorBatch, 'designIds'> & {
  rules: { id: string; description: string; ruleGroupId?: string | null }[];
  tempGroups: { id: string; title: string }[];
};

export const saveRuleEditorBatch = (projectId: string, body: RuleEditorBatch) =>
  api.post(`/projects/${projectId}/rule-editor-batch`, body);

const isNew = (id: string) => id.startsWith('temp-');

export function toRuleEditorBatch({ rules, tempGroups, ...rest }: RuleEditorContent): Content {
  return {
    ...rest,
    tempGroups: tempGroups.map(({ id, title }) => ({ clientId: id, title })),
    rules: rules.map(({ id, description, ruleGroupId }) =>
      isNew(id)
        ? { operation: 'create', clientId: id, description, ruleGroupId }
        : { operation: 'update', id, description, ruleGroupId },
    ),
  };
}

/** Saves the whole list of the rule editor in one go. Its rules are new, so that they overwrite nothing. */
export function useSaveRuleEditorBatch(projectId: string) {
  const creation = useRepeatableCreate();
  /** After a lost reply exactly the same has to be sent, or the service would store it twice. */
  const lastSent = useRef<{ fingerprint: string; version: MappingVersion }>(undefined);

  return useRuleMutation(
    (editorContent: RuleEditorContent, client) =>
      takeTurn(client, mappingWrite(projectId), async () => {
        const content = toRuleEditorBatch(editorContent);
        const fingerprint = JSON.stringify(content);
        const repeated = lastSent.current?.fingerprint === fingerprint ? lastSent.current.version : undefined;
        const known = client.getQueryData<MappingSnapshot>(mappingSnapshotKey(projectId))?.snapshotVersion;
        const version = repeated ?? known ?? ('' as MappingVersion);
        const reply = await sendWithVersion(
          client,
          mappingFamily(client, projectId),
          version,
          (expectedVersion) => {
            lastSent.current = { fingerprint, version: expectedVersion };
            return creation.send({ ...content, expectedVersion }, (body) =>
              saveRuleEditorBatch(projectId, body),
            );
          },
        );
        lastSent.current = undefined;
        return reply.data;
      }),
    () => 'rules.notification.save',
    projectId,
  );
}

/** Drop container of a group in the rule editor, or of the rules without one. */
export const ruleEditorContainerId = (groupId: string | null) =>
  `rule-editor-container:${groupId || 'ungrouped'}`;
