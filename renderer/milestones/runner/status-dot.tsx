import type { RecordStatus } from '../../core/data/milestones/milestone-records.ts';
import { drawnStatusColor } from '../../core/data/test-records/record-status.ts';

/** The colour that a status has in the ring. */
export function StatusDot({ status }: { status: RecordStatus }) {
  const color = `var(--mantine-color-${drawnStatusColor(status).replace('.', '-')})`;
  return <span className="vostrel-runner-overview__dot" style={{ background: color }} />;
}
