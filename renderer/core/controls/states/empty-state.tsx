import { Stack, Text } from '@mantine/core';
import type { ReactNode } from 'react';

type Props = {
  title: string;
  description?: string;
  /** Set where nothing else names the screen. */
  isHeading?: boolean;
  /** The way on: to a first entry, or out of a search that found nothing. */
  children?: ReactNode;
};

/** Stands where a list has nothing to show. */
export function EmptyState({ title, description, isHeading = false, children }: Props) {
  return (
    <Stack align="center" ta="center" p="lg" className="vostrel-shared-empty-state">
      <div>
        <Text component={isHeading ? 'h2' : 'p'} fw={600}>
          {title}
        </Text>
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
