import { Group, Text, Title } from '@mantine/core';
import type { ReactNode } from 'react';

type Props = {
  title: string;
  description: string;
  /** Stands behind the title. */
  badge?: ReactNode;
  /** What can be done on the page, at its right. */
  children?: ReactNode;
};

/** A page's title and what it is for. */
export function PageHeading({ title, description, badge, children }: Props) {
  return (
    <Group justify="space-between" align="flex-start" wrap="nowrap">
      <div>
        <Group gap="xs">
          <Title order={2} size="h3">
            {title}
          </Title>
          {badge}
        </Group>
        <Text size="sm" c="dimmed" mt={4}>
          {description}
        </Text>
      </div>
      {children}
    </Group>
  );
}
