import { Button, Group } from '@mantine/core';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = { value: MobilePlatform | null; onChange: (platform: MobilePlatform | null) => void };

/** Narrows a list to one platform; pressed again, the list is whole. */
export function PlatformFilter({ value, onChange }: Props) {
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
