import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import {
  findRecord,
  type RecordPlace,
  recordLookup,
  recordWrites,
} from '../../core/data/test-records/record-place.ts';
import { useMilestoneRecords } from '../../core/data/test-records/test-records.ts';

/**
 * Whether somebody has taken the test case out of the runner since its record was listed here. Whatever is recorded
 * then would put it back.
 */
export function useRemovedRecord(place: RecordPlace): boolean {
  const client = useQueryClient();
  const { data: stored } = useMilestoneRecords(recordLookup(place));
  const { recordId } = recordWrites(place);
  const [seenId, setSeenId] = useState<string>();
  if (seenId !== recordId && findRecord(client, place)) setSeenId(recordId);
  return seenId === recordId && stored?.data.length === 0;
}
