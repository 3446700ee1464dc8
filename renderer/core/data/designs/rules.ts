import { notifications } from '@mantine/notifications';
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { translate } from '../../errors/translate.ts';
import { invalidate } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import type { MappingVersion, UpdatedAt } from '../version-tokens.ts';
import { ruleKeys } from './design-keys.ts';
import { invalidateMappingQueries } from './mapping.ts';
import type { Rule, RuleGroup } from './rule-records.ts';

export type RuleCreateInput = {
  projectId: string;
  description: string;
  ruleGroupId?: string | null;
  idempotencyKey?: string;
};

export type RuleUpdatePayload = {
  description?: string;
  ruleGroupId?: string | null;
  expectedUpdatedAt: UpdatedAt;
};

type RuleGroupCreateInput = { idempotencyKey: string; projectId: string; title: string };

type RuleGroupUpdatePayload = { title: string; expectedUpdatedAt: UpdatedAt };

type Reorder = { ids: string[]; expectedVersion: MappingVersion };

type RuleMove = {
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

type RuleNotice =
  | `notification.${'create' | 'update' | 'delete' | 'save' | 'reorder'}`
  | `group.notification.${'clear' | 'delete'}`;

/** One write of rules; its notice is given as the message family or as the texts themselves. */
export function useRuleMutation<Variables, Result>(
  mutationFn: (variables: Variables) => Promise<Result>,
  noticeOf?: (variables: Variables) => RuleNotice | { title: string; message: string },
  projectId?: string,
) {
  const client = useQueryClient();
  return useMutation({
    mutationFn,
    onSuccess: (_reply, variables) => {
      if (noticeOf) showNotice(noticeOf(variables));
    },
    onError: showApiErrorModal,
    // A refused write is followed by a reading too, which returns the board to the stored state.
    onSettled: () =>
      Promise.all([
        invalidate(client, ruleKeys.all, ruleKeys.groups),
        invalidateMappingQueries(client, projectId),
      ]),
  });
}

function showNotice(notice: RuleNotice | { title: string; message: string }): void {
  const texts =
    typeof notice === 'string'
      ? { title: translate(`rules.${notice}.title`, ''), message: translate(`rules.${notice}.message`, '') }
      : notice;
  notifications.show({ ...texts, color: 'green' });
}

export function useCreateRule() {
  return useRuleMutation(createRule, () => 'notification.create');
}

export function useUpdateRule(projectId: string) {
  return useRuleMutation(
    ({ id, payload }: { id: string; payload: RuleUpdatePayload }) =>
      updateRule(id, { ...payload, projectId }),
    () => 'notification.update',
  );
}

export function useDeleteRule(projectId: string) {
  return useRuleMutation(
    ({ id, expectedVersion }: { id: string; expectedVersion: MappingVersion }) =>
      deleteRule(id, projectId, expectedVersion),
    () => 'notification.delete',
  );
}

export function useMoveRule(projectId: string) {
  return useRuleMutation((move: RuleMove) => moveRule({ ...move, projectId }), undefined, projectId);
}

export function useReorderRules(projectId: string) {
  return useRuleMutation(
    (order: Reorder) => reorderRules({ ...order, projectId }),
    () => 'notification.reorder',
    projectId,
  );
}

export function useCreateRuleGroup() {
  return useRuleMutation(createRuleGroup, () => ({
    title: '그룹 생성 완료',
    message: '새로운 그룹이 성공적으로 생성되었습니다.',
  }));
}

export function useUpdateRuleGroup(projectId: string) {
  return useRuleMutation(
    ({ id, payload }: { id: string; payload: RuleGroupUpdatePayload }) =>
      updateRuleGroup(id, { ...payload, projectId }),
    () => ({ title: '그룹 수정 완료', message: '그룹이 성공적으로 수정되었습니다.' }),
  );
}

type RuleGroupDeletion = { id: string; expectedVersion: MappingVersion; mode: GroupDeleteMode };

export function useDeleteRuleGroup(projectId: string) {
  return useRuleMutation(
    ({ id, expectedVersion, mode }: RuleGroupDeletion) =>
      deleteRuleGroup(id, projectId, expectedVersion, mode),
    ({ mode }) => (mode === 'rules' ? 'group.notification.clear' : 'group.notification.delete'),
    projectId,
  );
}

export function useReorderRuleGroups(projectId: string) {
  return useRuleMutation(
    (order: Reorder) => reorderRuleGroups({ ...order, projectId }),
    () => 'notification.reorder',
    projectId,
  );
}
