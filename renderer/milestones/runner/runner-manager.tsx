import { Text } from '@mantine/core';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useUpdateTestRunner } from '../../core/data/milestones/test-runners.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SavedMemberSelect } from '../records/saved-member-select.tsx';

/** Who answers for a runner. */
export function RunnerManager({ runner, readOnly }: { runner: TestRunner; readOnly: boolean }) {
  const { t } = useTranslation();
  const { mutateAsync: update } = useUpdateTestRunner(runner.projectId);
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
        onSave={(managerId) =>
          update({ id: runner.id, data: { managerId, expectedUpdatedAt: runner.updatedAt } })
        }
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
