import type {
  SnapshotDesignReference,
  SnapshotStep,
  SnapshotTestCase,
} from '../core/data/snapshots/snapshot-records.ts';

/** The designs of a step in its order; one that the snapshot doesn't hold lies outside its scope. */
export const savedStepDesigns = (
  { designReferences }: Pick<SnapshotTestCase, 'designReferences'>,
  { designIds }: Pick<SnapshotStep, 'designIds'>,
): SnapshotDesignReference[] =>
  designIds.map(
    (id) =>
      designReferences.find((reference) => reference.id === id) ?? {
        id,
        title: null,
        imageUrl: null,
        inScope: false,
      },
  );
