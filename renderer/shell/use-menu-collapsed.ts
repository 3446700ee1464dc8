import { useLocalStorage } from '@mantine/hooks';

/** Whether the tabs show their icons alone; a habit of the user, which outlives the session. */
export const useMenuCollapsed = () =>
  useLocalStorage({
    key: 'vostrel:desktop:project-menu-collapsed',
    defaultValue: false,
    getInitialValueInEffect: false,
  });
