import { mergeThemeOverrides } from '@mantine/core';
import { DesktopImage } from '../controls/images/desktop-image.tsx';
import { theme } from './theme.ts';

/** Screens name stored files as the service does; no page can load such an address by itself. */
export const mainWindowTheme = mergeThemeOverrides(theme, {
  components: { Image: { defaultProps: { component: DesktopImage } } },
});
