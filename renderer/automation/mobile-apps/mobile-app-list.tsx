/*
 * Lists the apps it is given, in their order, with the name, platform and identifier of each. It
 * holds no state: the parent says which app is being inspected, and presses go back to it through
 * actions with the whole app. Without actions the rows have no buttons.
 */
import { Button, Group, Text } from '@mantine/core';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { platformNameOf } from '../devices/platform-names.ts';
import './mobile-apps.css';

type Props = {
  apps: MobileApp[];
  /**
   * Marks the row of this app and shows its select button as pressed; undefined marks none.
   */
  inspectedId: string | undefined;
  /** Absent for users who may only read. */
  actions: { onInspect: (app: MobileApp) => void; onEdit: (app: MobileApp) => void } | undefined;
  /**
   * Blocks the buttons of every row, while the list itself stays readable.
   */
  disabled: boolean;
};

/** The apps of a project, each with what can be done with it. */
export function MobileAppList({ apps, inspectedId, actions, disabled }: Props) {
  const { t } = useTranslation();
  // The buttons read the same in each row, so their aria-label adds the app's name and platform.
  // Two apps called Shop, one for Android and one for iOS, can then be told apart by ear.
  return (
    <ul className="vostrel-desktop-mobile-apps__list">
      {apps.map((app) => (
        <li key={app.id} className="vostrel-desktop-mobile-apps__app" data-inspected={app.id === inspectedId}>
          <div className="vostrel-desktop-mobile-apps__app-text">
            <Text size="sm" fw={600}>
              {app.name}
            </Text>
            <Text size="xs" c="dimmed">
              {platformNameOf(app.platform)} · {app.appIdentifier}
            </Text>
          </div>
          {actions && (
            <Group gap="xs" wrap="nowrap">
              <Button
                variant={app.id === inspectedId ? 'filled' : 'default'}
                size="xs"
                aria-pressed={app.id === inspectedId}
                aria-label={`${t('desktopInspector.selectApp')}: ${app.name} (${platformNameOf(app.platform)})`}
                disabled={disabled}
                onClick={() => actions.onInspect(app)}
              >
                {t('desktopInspector.selectApp')}
              </Button>
              <Button
                variant="subtle"
                size="xs"
                aria-label={`${t('desktopMobileApps.edit')}: ${app.name} (${platformNameOf(app.platform)})`}
                disabled={disabled}
                onClick={() => actions.onEdit(app)}
              >
                {t('desktopMobileApps.edit')}
              </Button>
            </Group>
          )}
        </li>
      ))}
    </ul>
  );
}
