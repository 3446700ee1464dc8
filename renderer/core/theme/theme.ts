import {
  type CSSVariablesResolver,
  createTheme,
  type ModalProps,
  v8CssVariablesResolver,
} from '@mantine/core';
import { DesktopImage } from '../controls/desktop-image.tsx';

const dialog = {
  overlayProps: { backgroundOpacity: 0.58, blur: 6 },
  transitionProps: { transition: 'fade', duration: 180, timingFunction: 'ease' },
  styles: { header: { minHeight: 68 }, title: { fontWeight: 700 } },
} satisfies Partial<ModalProps>;

export const theme = createTheme({
  primaryColor: 'violet',
  respectReducedMotion: true,
  components: {
    Modal: { defaultProps: { ...dialog, centered: true, radius: 'xl' } },
    Drawer: { defaultProps: dialog },
    Badge: { defaultProps: { tt: 'none' } },
    Skeleton: { defaultProps: { className: 'vostrel-shared-skeleton' } },
    // Screens name stored files as the service does; no page can load such an address by itself.
    Image: { defaultProps: { component: DesktopImage } },
  },
});

/** Muted text that stays readable on both grounds, and tinted areas that do not glare in the dark. */
export const resolveCssVariables: CSSVariablesResolver = (theme) => ({
  variables: {},
  light: { '--mantine-color-dimmed': '#667079' },
  dark: { ...v8CssVariablesResolver(theme).dark, '--mantine-color-dimmed': '#9b9b9b' },
});
