/*
 * Gives screens one mutation hook for each write of rules and rule groups, all built on
 * `useRuleMutation`, which adds the notice, the error modal and the reading afterwards. The writes
 * take three paths: creations go through `takeTurn`, edits of one record through `changeRule`, and
 * deletions, moves and reorders through `writeMapping` with the mapping version that the screen
 * saw. Each path ends in a call from rule-requests.ts. The hooks do not put replies into the cache
 * themselves; they invalidate the views once a write has settled.
 */
import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { type ApiEnvelope, requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import type { MappingVersion, UpdatedAt } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { takeTurn } from '../writes/turns.ts';
import { ruleKeys } from './design-keys.ts';
import {
  fetchMappingSnapshot,
  invalidateMappingQueries,
  type MappingSnapshot,
  mappingWrite,
  writeMapping,
} from './mapping.ts';
import { type DoneNotice, notifyDone } from './notify-done.ts';
import type { Rule, RuleGroup } from './rule-records.ts';
import {
  createRule,
  createRuleGroup,
  deleteRule,
  deleteRuleGroup,
  type GroupDeleteMode,
  moveRule,
  type Reorder,
  type RuleCreateInput,
  type RuleGroupCreateInput,
  type RuleMove,
  reorderRuleGroups,
  reorderRules,
  updateRule,
  updateRuleGroup,
} from './rule-requests.ts';

/** One write of rules, with what to say once it is stored. */
export function useRuleMutation<Variables, Result>(
  write: (variables: Variables, client: QueryClient) => Promise<Result>,
  noticeOf?: (variables: Variables) => DoneNotice,
  projectId?: string,
) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) => write(variables, client),
    onSuccess: (_reply, variables) => {
      // A hook without `noticeOf` succeeds silently, as `useMoveRule` does.
      if (noticeOf) notifyDone(noticeOf(variables));
    },
    onError: showApiErrorModal,
    // A refused write is followed by a reading too, which returns the board to the stored state.
    onSettled: () => {
      // Neither reading is awaited, so the mutation settles at once and a failed reading cannot
      // turn a stored write into an error.
      void invalidate(client, ruleKeys.all, ruleKeys.groups);
      void invalidateMappingQueries(client, projectId);
    },
  });
}

type Versioned = { id: string; updatedAt: UpdatedAt };

/** A rule or a group, which the service reads only with the whole mapping. */
function changeRule<Fields extends object, Stored extends Versioned & Fields>(
  client: QueryClient,
  projectId: string,
  { seen, change }: SeenChange<Stored, Fields>,
  listOf: (mapping: MappingSnapshot) => Stored[],
  send: (change: Partial<Fields> & { expectedUpdatedAt: UpdatedAt }) => Promise<ApiEnvelope<Stored>>,
): Promise<Stored> {
  // `seen` is the record as the screen showed it, and its `updatedAt` is the version that the edit
  // starts from. `listOf` and `send` are the only parts that differ between rules and groups.
  return changeSeenRecord<Fields, Stored, UpdatedAt>(client, {
    ...mappingWrite(projectId),
    recordId: seen.id,
    seen,
    version: seen.updatedAt,
    change,
    // Fetches the whole mapping and picks the record by id. A record that is no longer in the list
    // comes out of `find` as undefined, which is left to `requireData` instead of being returned
    // as a record.
    read: async () => {
      const mapping = requireData((await fetchMappingSnapshot(projectId)).data);
      return requireData(listOf(mapping).find(({ id }) => id === seen.id));
    },
    // The stored record itself serves as the fields, since `Stored` extends `Fields`.
    fieldsOf: (stored) => stored,
    versionOf: ({ updatedAt }) => updatedAt,
    // Falls back to the version the screen saw when no other is passed in. `expectedUpdatedAt` is
    // spread in last, so that no field of `left` can replace it.
    send: async (left, expectedUpdatedAt = seen.updatedAt) =>
      (await send({ ...left, expectedUpdatedAt })).data,
  });
}

/**
 * Takes a test for one rule and returns the selector that `writeMapping` expects, which picks from
 * a snapshot the rules that a write concerns.
 */
const rulesOf =
  (isConcerned: (rule: Rule) => boolean) =>
  ({ rules }: MappingSnapshot) =>
    rules.filter(isConcerned);

/**
 * A new rule has no id yet, so its turn is taken under the record id 'new'. `useCreateRuleGroup`
 * uses the same id with the same `mappingWrite` values, so both kinds of creation in a project
 * share it.
 */
export function useCreateRule() {
  return useRuleMutation(
    (input: RuleCreateInput, client) =>
      takeTurn(client, { ...mappingWrite(input.projectId), recordId: 'new' }, () => createRule(input)),
    () => 'rules.notification.create',
  );
}

/**
 * Only `description` and `ruleGroupId` can be edited this way; the order changes through
 * `useMoveRule` and `useReorderRules`, which depend on the mapping version.
 */
export function useUpdateRule(projectId: string) {
  return useRuleMutation(
    (change: SeenChange<Rule, Pick<Rule, 'description' | 'ruleGroupId'>>, client) =>
      changeRule(
        client,
        projectId,
        change,
        ({ rules }) => rules,
        (body) => updateRule(change.seen.id, { ...body, projectId }),
      ),
    () => 'rules.notification.update',
  );
}

/**
 * `version` in the last callback comes from `writeMapping` and is the one to send; using
 * `expectedVersion` there would bypass whatever version it settled on.
 */
export function useDeleteRule(projectId: string) {
  return useRuleMutation(
    ({ id, expectedVersion }: { id: string; expectedVersion: MappingVersion }, client) =>
      writeMapping(
        client,
        projectId,
        expectedVersion,
        rulesOf((rule) => rule.id === id),
        (version) => deleteRule(id, projectId, version),
      ),
    () => 'rules.notification.delete',
  );
}

/**
 * The spread has to come first: `move` holds an `expectedVersion` of its own, which the one from
 * `writeMapping` must replace. The only concerned record is the moved rule, not its new
 * neighbours.
 */
export function useMoveRule(projectId: string) {
  return useRuleMutation(
    (move: RuleMove, client) =>
      writeMapping(
        client,
        projectId,
        move.expectedVersion,
        rulesOf(({ id }) => id === move.movedId),
        (expectedVersion) => moveRule({ ...move, projectId, expectedVersion }),
      ),
    undefined,
    projectId,
  );
}

/**
 * Concerns just the rules named in `ids`. With ids ['b', 'a'] and stored rules a, b and c, the
 * selector returns a and b in stored order and leaves c out.
 */
export function useReorderRules(projectId: string) {
  return useRuleMutation(
    (order: Reorder, client) =>
      writeMapping(
        client,
        projectId,
        order.expectedVersion,
        rulesOf(({ id }) => order.ids.includes(id)),
        (expectedVersion) => reorderRules({ ...order, projectId, expectedVersion }),
      ),
    () => 'rules.notification.reorder',
    projectId,
  );
}

export function useCreateRuleGroup() {
  return useRuleMutation(
    (input: RuleGroupCreateInput, client) =>
      takeTurn(client, { ...mappingWrite(input.projectId), recordId: 'new' }, () => createRuleGroup(input)),
    () => 'rules.group.notification.create',
  );
}

/**
 * Works like `useUpdateRule`, but looks the record up among `ruleGroups` and can change only the
 * title.
 */
export function useUpdateRuleGroup(projectId: string) {
  return useRuleMutation(
    (change: SeenChange<RuleGroup, Pick<RuleGroup, 'title'>>, client) =>
      changeRule(
        client,
        projectId,
        change,
        ({ ruleGroups }) => ruleGroups,
        (body) => updateRuleGroup(change.seen.id, { ...body, projectId }),
      ),
    () => 'rules.group.notification.update',
  );
}

type RuleGroupDeletion = { id: string; expectedVersion: MappingVersion; mode: GroupDeleteMode };

/**
 * Both modes affect the group's rules, by deleting them or by leaving them without a group, so the
 * selector returns the group together with its rules. For group g holding r1 and r2, beside an
 * ungrouped r3, it gives g, r1 and r2. The mode also chooses between the notices for clearing and
 * deleting.
 */
export function useDeleteRuleGroup(projectId: string) {
  return useRuleMutation(
    ({ id, expectedVersion, mode }: RuleGroupDeletion, client) =>
      writeMapping(
        client,
        projectId,
        expectedVersion,
        ({ ruleGroups, rules }) => [
          ...ruleGroups.filter((group) => group.id === id),
          ...rules.filter((rule) => rule.ruleGroupId === id),
        ],
        (version) => deleteRuleGroup(id, projectId, version, mode),
      ),
    ({ mode }) => (mode === 'rules' ? 'rules.group.notification.clear' : 'rules.group.notification.delete'),
    projectId,
  );
}

/**
 * Unlike `useReorderRules`, it treats all groups of the mapping as concerned, whether or not `ids`
 * names them.
 */
export function useReorderRuleGroups(projectId: string) {
  return useRuleMutation(
    (order: Reorder, client) =>
      writeMapping(
        client,
        projectId,
        order.expectedVersion,
        ({ ruleGroups }) => ruleGroups,
        (expectedVersion) => reorderRuleGroups({ ...order, projectId, expectedVersion }),
      ),
    () => 'rules.notification.reorder',
    projectId,
  );
}
