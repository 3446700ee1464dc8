import { Stack, Text, Title } from '@mantine/core';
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
        <Title order={2} size="h4">
          {title}
        </Title>
        {description && (
          <Text c="dimmed" mt={4}>
            {description}
          </Text>
        )}
      </div>
      {children}
    </Stack>
  );
}
