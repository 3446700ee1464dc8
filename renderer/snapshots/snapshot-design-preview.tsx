/*
 * Shows a design's image, name and, where it applies, a note that it lies outside the snapshot's
 * scope. It copes with a reference that holds nothing but an id: with title and imageUrl null and
 * inScope false, the name becomes the text for an unavailable design, the image gives way to its
 * fallback text, and the note appears.
 */
import { Text } from '@mantine/core';
import { FallbackImage } from '../core/controls/images/fallback-image.tsx';
import type { SnapshotDesignReference } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import './snapshots.css';

export function SnapshotDesignPreview({ design }: { design: SnapshotDesignReference }) {
  const { t } = useTranslation();
  const { title, imageUrl, inScope } = design;
  // An empty title counts as missing too. The result is also the image's alt text, so that is
  // never empty for lack of a title.
  const name = title || t('snapshots.testCases.unavailableDesign');
  const missing = t(imageUrl ? 'designs.imageLoadFailed' : 'snapshots.diagram.imageUnavailable');
  return (
    <div className="vostrel-snapshots__design">
      <div className="vostrel-snapshots__design-image">
        <FallbackImage src={imageUrl ?? undefined} alt={name} fallback={missing} />
      </div>
      <Text size="sm" className="vostrel-snapshots__text" lang={writtenLanguage(name)}>
        {name}
      </Text>
      {!inScope && (
        <Text size="xs" c="dimmed">
          {t('snapshots.testCases.outOfScopeDesign')}
        </Text>
      )}
    </div>
  );
}
