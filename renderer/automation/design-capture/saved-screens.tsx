import { Badge, Group, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { SavedScreen } from './use-screen-saving.ts';

/** The designs that were saved since the dialog opened, the newest first. */
export function SavedScreens({ screens }: { screens: SavedScreen[] }) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-desktop-design-capture__saved">
      <Group gap="xs">
        <Text size="sm" fw={600}>
          {t('designCapture.savedTitle')}
        </Text>
        <Badge variant="light" color="gray" role="status">
          {t('designCapture.savedCount', { count: screens.length })}
        </Badge>
      </Group>
      {screens.length === 0 ? (
        <Text size="sm" c="dimmed">
          {t('designCapture.savedEmpty')}
        </Text>
      ) : (
        <ul className="vostrel-desktop-design-capture__saved-list">
          {screens.map(({ id, title, preview }) => (
            <li key={id} className="vostrel-desktop-design-capture__saved-item">
              <img src={preview} alt="" />
              <Text size="xs" truncate title={title}>
                {title}
              </Text>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
