import { ThemeIcon, Tooltip } from '@mantine/core';
import { IconStack2 } from '@tabler/icons-react';
import { isPlatform, PlatformIcon, usePlatformName } from './platforms.tsx';

const colors: Partial<Record<string, string>> = { ANDROID: 'green', IOS: 'gray', WEB: 'blue' };

/** Tells platforms apart at a glance; one that this build doesn't know has a sign too. */
export function PlatformBadge({ platform }: { platform: string }) {
  const name = usePlatformName()(platform);
  return (
    <Tooltip label={name}>
      <ThemeIcon variant="light" size={32} color={colors[platform] ?? 'violet'} role="img" aria-label={name}>
        {isPlatform(platform) ? <PlatformIcon platform={platform} /> : <IconStack2 size={16} aria-hidden />}
      </ThemeIcon>
    </Tooltip>
  );
}
