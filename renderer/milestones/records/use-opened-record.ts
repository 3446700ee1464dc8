import { useState } from 'react';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { type RecordPlace, recordLookup } from '../../core/data/test-records/record-place.ts';
import { useMilestoneRecords } from '../../core/data/test-records/test-records.ts';

/**
 * The record for which a form was opened, whatever becomes of the list behind the form: as it was then, and as it is
 * stored now. There is none before anybody has recorded anything.
 */
export function useOpenedRecord(place: RecordPlace, record: MilestoneTestcaseRecord | undefined) {
  const [opened] = useState(record);
  const lookup = useMilestoneRecords(recordLookup(place));
  const stored = lookup.data ? lookup.data.data[0] : opened;
  /** Somebody has removed it. Another one of the same test case is not the one that the user saw. */
  const isGone = opened !== undefined && stored?.id !== opened.id;
  return { opened, latest: isGone ? opened : stored, isGone };
}
