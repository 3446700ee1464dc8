import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { invalidate } from '../../core/data/cached-views.ts';
import { designKeys } from '../../core/data/designs/design-keys.ts';
import { useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import { type RuleEditorContent, useSaveRuleEditorBatch } from '../../core/data/designs/rule-editor-batch.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useKeptPlace } from '../../core/session/kept-work.ts';

/** Adds rules to one design. */
export function useDesignRules(projectId: string, designId: string) {
  const client = useQueryClient();
  const { data: mapping } = useMappingSnapshot(projectId);
  const { mutateAsync, isPending } = useSaveRuleEditorBatch(projectId);
  const [isOpen, setIsOpen] = useKeptPlace(`rules of ${designId}`, false);
  const [isSaving, setIsSaving] = useState(false);

  async function save({ rules, tempGroups }: Pick<RuleEditorContent, 'rules' | 'tempGroups'>): Promise<void> {
    if (isSaving) return;
    setIsSaving(true);
    if (await awaitSuccess(mutateAsync({ rules, tempGroups, designIds: [designId] }))) {
      await invalidate(client, designKeys.detail(designId, projectId));
      setIsOpen(false);
    }
    setIsSaving(false);
  }

  return {
    ruleGroups: mapping?.ruleGroups ?? [],
    canOpen: mapping !== undefined,
    open: () => setIsOpen(true),
    isOpen,
    close: () => !isSaving && setIsOpen(false),
    save,
    isSaving: isSaving || isPending,
  };
}
