/*
 * Holds what the platform controls share: the order of platforms, their message keys and icons,
 * and the check that turns an unknown value into a platform. Naming relies on that check before it
 * looks up a label.
 */
import { IconBrandAndroid, IconBrandApple, IconWorld } from '@tabler/icons-react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { TestPlatform } from '../../data/milestones/milestone-records.ts';
import { useTranslation } from '../../language/use-translation.ts';

/** The platforms in the order of every list. */
export const platforms = ['WEB', 'IOS', 'ANDROID'] as const satisfies readonly TestPlatform[];

export const platformLabels = {
  WEB: 'executionTargets.platform.web',
  IOS: 'executionTargets.platform.ios',
  ANDROID: 'executionTargets.platform.android',
} as const satisfies Record<TestPlatform, MessageKey>;

/** Names a platform; one that this build doesn't know keeps its code. */
export function usePlatformName() {
  const { t } = useTranslation();
  return (platform: string) => (isPlatform(platform) ? t(platformLabels[platform]) : platform);
}

const icons = { WEB: IconWorld, IOS: IconBrandApple, ANDROID: IconBrandAndroid };

/**
 * Hidden from screen readers, so the platform's name has to be given elsewhere.
 */
export function PlatformIcon({ platform, size = 16 }: { platform: TestPlatform; size?: number }) {
  const Icon = icons[platform];
  return <Icon size={size} stroke={1.75} aria-hidden />;
}

/**
 * A new platform must also join `platforms`: the compiler asks for its label but not for its place
 * in that list.
 */
export function isPlatform(value: unknown): value is TestPlatform {
  return platforms.some((platform) => platform === value);
}
