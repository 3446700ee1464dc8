import { Text } from '@mantine/core';
import { useSnapshots } from '../../core/data/snapshots/snapshots.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Tells who has never saved a snapshot what a tag has to do with it. */
export function FirstSnapshotHelp({ projectId }: { projectId: string }) {
  const { t } = useTranslation();
  // One is enough to know, as each may hold a thousand designs.
  const { data } = useSnapshots(projectId, 1, 1);
  if (data?.data.length !== 0) return null;
  return (
    <Text size="sm" c="dimmed">
      {t('snapshots.create.firstHelp')}
    </Text>
  );
}
