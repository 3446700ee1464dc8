import {
  type CSSVariablesResolver,
  createTheme,
  type ModalProps,
  v8CssVariablesResolver,
} from '@mantine/core';
import { findOptions } from './find-options.ts';
import { listBoundary } from './list-boundary.ts';

const dialog = {
  overlayProps: { backgroundOpacity: 0.3, blur: 0 },
  transitionProps: { transition: 'fade', duration: 180, timingFunction: 'ease' },
  styles: { header: { minHeight: 68 }, title: { fontWeight: 700 } },
} satisfies Partial<ModalProps>;

/** A dialog keeps the focus until it begins to close, and with it the page behind stays out of reach. */
const markClosing = (_theme: unknown, { opened }: { opened: boolean }) => ({
  root: opened ? '' : 'vostrel-closing-dialog',
  content: opened ? 'vostrel-open-dialog' : '',
});

/** The look that every window shares. */
export const theme = createTheme({
  primaryColor: 'violet',
  respectReducedMotion: true,
  components: {
    Modal: { defaultProps: { ...dialog, centered: true, radius: 'md' }, classNames: markClosing },
    Drawer: { defaultProps: dialog, classNames: markClosing },
    // The same colour as the lines of lists and tables, which stand beside cards everywhere.
    Paper: { styles: { root: { '--paper-border-color': 'var(--mantine-color-default-border)' } } },
    // A list that opens with its dialog would cover the buttons before anybody asked for it.
    Select: { defaultProps: { openOnFocus: false, filter: findOptions } },
    MultiSelect: { defaultProps: { filter: findOptions } },
    Combobox: { defaultProps: { middlewares: { flip: { boundary: listBoundary } } } },
    // A hint is a part of its page. What answers the user, or comes while they work, has the role of an alert.
    Alert: { defaultProps: { role: 'presentation' } },
    Badge: { defaultProps: { tt: 'none' } },
    Skeleton: { defaultProps: { className: 'vostrel-shared-skeleton' } },
  },
});

/** Text, buttons and dots that stand out on both grounds, and tinted areas that do not glare in the dark. */
export const resolveCssVariables: CSSVariablesResolver = (theme) => ({
  variables: {},
  light: {
    '--mantine-color-dimmed': '#667079',
    '--mantine-color-placeholder': '#6e757d',
    '--mantine-color-error': 'var(--mantine-color-red-9)',
    '--mantine-color-red-text': 'var(--mantine-color-red-9)',
    '--mantine-color-red-outline': 'var(--mantine-color-red-9)',
    '--mantine-color-red-filled': 'var(--mantine-color-red-8)',
    '--mantine-color-red-filled-hover': 'var(--mantine-color-red-9)',
    '--mantine-color-green-light-color': '#21702f',
    '--mantine-color-yellow-light-color': '#7a5200',
    '--mantine-color-teal-light-color': '#08714f',
    '--mantine-color-orange-light-color': '#a83a06',
  },
  dark: {
    ...v8CssVariablesResolver(theme).dark,
    '--mantine-color-dimmed': '#a8a8a8',
    '--mantine-color-placeholder': '#969696',
    '--mantine-color-error': 'var(--mantine-color-red-5)',
    '--mantine-color-gray-filled': 'var(--mantine-color-gray-6)',
    '--mantine-color-gray-filled-hover': 'var(--mantine-color-gray-7)',
  },
});
