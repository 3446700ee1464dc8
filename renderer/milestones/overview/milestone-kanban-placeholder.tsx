/*
 * Draws one column per milestone status, each with a low bar and two taller blocks, under the
 * class names that the real columns use.
 */
import { Skeleton } from '@mantine/core';
import { milestoneStatuses } from './milestone-status-colors.ts';

export function KanbanPlaceholder() {
  return (
    <div className="vostrel-milestone-kanban">
      {milestoneStatuses.map((status) => (
        <div key={status} className="vostrel-milestone-kanban__column">
          <Skeleton height={28} radius="md" />
          <Skeleton height={110} radius="md" />
          <Skeleton height={110} radius="md" />
        </div>
      ))}
    </div>
  );
}
