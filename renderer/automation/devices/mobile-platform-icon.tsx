/*
 * Draws the brand icon of a mobile platform, with the platform's name as its accessible label.
 */
import { IconBrandAndroid, IconBrandApple } from '@tabler/icons-react';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { platformNames } from './platform-names.ts';

const icons = { android: IconBrandAndroid, ios: IconBrandApple };

export function MobilePlatformIcon({ platform }: { platform: MobilePlatform }) {
  // Needs a capital letter, or JSX would take it for an HTML element.
  const Icon = icons[platform];
  return <Icon size={18} stroke={1.75} role="img" aria-label={platformNames[platform]} />;
}
