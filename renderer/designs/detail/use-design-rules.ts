import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { invalidate } from '../../core/data/cached-views.ts';
import { designKeys } from '../../core/data/designs/design-keys.ts';
import { invalidateMappingQueries, useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import { type RuleEditorContent, useSaveRuleEditorBatch } from '../../core/data/designs/rule-editor-batch.ts';
import type { MappingVersion } from '../../core/data/version-tokens.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';

/** Adds rules to one design; a save names the version that the editor was opened on, to notice conflicts. */
export function useDesignRules(projectId: string, designId: string) {
  const client = useQueryClient();
  const { data: mapping } = useMappingSnapshot(projectId);
  const { mutateAsync, isPending } = useSaveRuleEditorBatch(projectId);
  const [expectedVersion, setExpectedVersion] = useState<MappingVersion>();
  /** The same content is sent again under the same key, so that the service stores it once. */
  const request = useRef<{ fingerprint: string; idempotencyKey: string }>(undefined);
  const [isSaving, setIsSaving] = useState(false);

  async function save({ rules, tempGroups }: Pick<RuleEditorContent, 'rules' | 'tempGroups'>): Promise<void> {
    if (!expectedVersion || isSaving) return;
    const fingerprint = JSON.stringify({
      projectId,
      designId,
      expectedVersion,
      tempGroups: tempGroups.map(({ id, title }) => ({ id, title })),
      rules: rules.map(({ id, description, ruleGroupId }) => ({
        id,
        description,
        ruleGroupId: ruleGroupId || null,
      })),
    });
    if (request.current?.fingerprint !== fingerprint)
      request.current = { fingerprint, idempotencyKey: crypto.randomUUID() };
    const { idempotencyKey } = request.current;
    setIsSaving(true);
    const content = { idempotencyKey, rules, tempGroups, expectedVersion, designIds: [designId] };
    if (await awaitSuccess(mutateAsync(content))) {
      request.current = undefined;
      await Promise.all([
        invalidate(client, designKeys.detail(designId, projectId)),
        invalidateMappingQueries(client, projectId),
      ]);
      setExpectedVersion(undefined);
    }
    setIsSaving(false);
  }

  return {
    ruleGroups: mapping?.ruleGroups ?? [],
    canOpen: mapping !== undefined,
    open: () => setExpectedVersion(mapping?.snapshotVersion),
    isOpen: expectedVersion !== undefined,
    close: () => !isSaving && setExpectedVersion(undefined),
    save,
    isSaving: isSaving || isPending,
  };
}
