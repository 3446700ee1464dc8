import { mergeThemeOverrides } from '@mantine/core';
import { ButtonRoot } from '../controls/button-root.tsx';
import { DesktopImage } from '../controls/images/desktop-image.tsx';
import { theme } from './theme.ts';

/** Images load through `DesktopImage`, as screens name stored files by references that no page can load by itself. */
export const mainWindowTheme = mergeThemeOverrides(theme, {
  components: {
    Image: { defaultProps: { component: DesktopImage } },
    Button: { defaultProps: { component: ButtonRoot } },
    ActionIcon: { defaultProps: { component: ButtonRoot } },
  },
});
