import { Stack, Text } from '@mantine/core';
import type { ReactNode } from 'react';

type Props = {
  title: string;
  description?: string;
  /** The way on: to a first entry, or out of a search that found nothing. */
  children?: ReactNode;
};

/** Stands where a list has nothing to show. */
export function EmptyState({ title, description, children }: Props) {
  return (
    <Stack align="center" ta="center" p="lg" className="vostrel-shared-empty-state">
      <div>
        <Text fw={600}>{title}</Text>
        {description && (
          <Text size="sm" c="dimmed" mt={4}>
            {description}
          </Text>
        )}
      </div>
      {children}
    </Stack>
  );
}
