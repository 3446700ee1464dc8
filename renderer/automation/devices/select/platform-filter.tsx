/*
 * Shows one toggle button for each platform and reports the platform to filter by. The caller owns
 * the value; null means no limit, and then neither button is pressed.
 */
import { Button, Group } from '@mantine/core';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = { value: MobilePlatform | null; onChange: (platform: MobilePlatform | null) => void };

/** Limits a list to one platform; a second press shows all again. */
export function PlatformFilter({ value, onChange }: Props) {
  // With 'android' set, pressing android reports null and pressing ios reports 'ios', so at most
  // one platform is set at a time.
  const { t } = useTranslation();
  return (
    <Group gap={6} p={6}>
      {(['android', 'ios'] as const).map((platform) => (
        <Button
          key={platform}
          size="compact-xs"
          radius="xl"
          variant={platform === value ? 'light' : 'default'}
          aria-pressed={platform === value}
          onClick={() => onChange(platform === value ? null : platform)}
        >
          {t(`executionTargets.platform.${platform}`)}
        </Button>
      ))}
    </Group>
  );
}
