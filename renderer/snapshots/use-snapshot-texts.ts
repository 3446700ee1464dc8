/*
 * Builds the short texts that go with a snapshot: its version mark, its date, and the line telling
 * when and by whom it was saved.
 */
import type { ProjectSnapshotSummary } from '../core/data/snapshots/snapshot-records.ts';
import { formatMomentInFigures } from '../core/language/format-moment.ts';
import { useTranslation } from '../core/language/use-translation.ts';

export const versionText = (version: number) => `v${version}`;

export function useSnapshotTexts() {
  const { t, language } = useTranslation();
  const dateOf = (moment: string) => formatMomentInFigures(language, moment);
  return {
    dateOf,
    // A missing or blank name becomes the text for 'not recorded', and spaces around a name are
    // cut off.
    savedBy: ({ createdAt, createdBy }: Pick<ProjectSnapshotSummary, 'createdAt' | 'createdBy'>) =>
      t('snapshots.list.createdMeta', {
        date: dateOf(createdAt),
        user: createdBy?.name?.trim() || t('snapshots.detail.notRecorded'),
      }),
  };
}
