import { ThemeIcon, Tooltip } from '@mantine/core';
import { IconStack2 } from '@tabler/icons-react';
import { isPlatform, PlatformIcon } from './platforms.tsx';

const colors: Partial<Record<string, string>> = { ANDROID: 'green', IOS: 'gray', WEB: 'blue' };

/** Tells platforms apart at a glance; one that this build doesn't know has a sign too. */
export function PlatformBadge({ platform }: { platform: string }) {
  return (
    <Tooltip label={platform}>
      <ThemeIcon
        variant="light"
        size={32}
        color={colors[platform] ?? 'violet'}
        role="img"
        aria-label={platform}
      >
        {isPlatform(platform) ? <PlatformIcon platform={platform} /> : <IconStack2 size={16} aria-hidden />}
      </ThemeIcon>
    </Tooltip>
  );
}
