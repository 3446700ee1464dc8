import { Text, Title } from '@mantine/core';
import type { ReactNode } from 'react';
import './settings.css';

type Props = {
  title: string;
  /** Stands behind the title. */
  badge?: ReactNode;
  description?: string;
  /** For what can't be undone. */
  danger?: boolean;
  children: ReactNode;
};

/** The titled frame of one subject on a settings page. */
export function SettingsSection({ title, badge, description, danger = false, children }: Props) {
  return (
    <section className="vostrel-desktop-settings__section" data-danger={danger || undefined}>
      <div>
        <div className="vostrel-desktop-settings__section-title">
          <Title order={3} size="h5" c={danger ? 'red' : undefined}>
            {title}
          </Title>
          {badge}
        </div>
        {description && (
          <Text size="sm" c="dimmed" mt={4}>
            {description}
          </Text>
        )}
      </div>
      {children}
    </section>
  );
}
