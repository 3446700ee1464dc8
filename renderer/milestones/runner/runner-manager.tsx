/*
 * Shows the member who manages a runner in a select that saves each choice through
 * useAssignRunner. The value shown is the runner's managerId, not a copy kept here.
 */
import { Text } from '@mantine/core';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useAssignRunner } from '../../core/data/milestones/test-runners.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SavedMemberSelect } from '../records/saved-member-select.tsx';
import { useMemberName } from '../records/use-member-name.ts';

/** Who answers for a runner. */
export function RunnerManager({ runner, readOnly }: { runner: TestRunner; readOnly: boolean }) {
  const { t } = useTranslation();
  // The promise of mutateAsync is returned from onSave, so the select learns how the saving ended.
  // Along with the change, which names managerId alone, goes the runner as it was last drawn.
  const { mutateAsync: assign } = useAssignRunner(useMemberName(runner.projectId));
  return (
    <>
      <Text size="xs" c="dimmed" aria-hidden>
        {t('testRunners.manager')}
      </Text>
      <SavedMemberSelect
        w={220}
        size="sm"
        projectId={runner.projectId}
        value={runner.managerId}
        onSave={(managerId) => assign({ seen: runner, change: { managerId } })}
        savedNotice={{
          title: t('testRunners.managerUpdateSuccessTitle'),
          message: t('testRunners.managerUpdateSuccessMessage'),
        }}
        aria-label={t('testRunners.manager')}
        placeholder={t('testRunners.managerPlaceholder')}
        disabled={readOnly}
      />
    </>
  );
}
