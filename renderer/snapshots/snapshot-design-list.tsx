/*
 * Draws a preview for each design it is given, in the given order, or a line of text if there are
 * none. Ids serve as keys, so a design should occur once in the list.
 */
import { Text } from '@mantine/core';
import type { SnapshotDesignReference } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { SnapshotDesignPreview } from './snapshot-design-preview.tsx';

export function SnapshotDesignList({ designs }: { designs: readonly SnapshotDesignReference[] }) {
  const { t } = useTranslation();
  if (designs.length === 0) {
    return (
      <Text size="sm" c="dimmed">
        {t('testcases.detail.noConnectedDesigns')}
      </Text>
    );
  }
  return (
    <div className="vostrel-snapshots__designs">
      {designs.map((design) => (
        <SnapshotDesignPreview key={design.id} design={design} />
      ))}
    </div>
  );
}
