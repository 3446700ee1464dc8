import { nativeTheme } from 'electron';

/** The colour of the pages, so that a window does not flash before its page is drawn. */
export const windowBackground = () => (nativeTheme.shouldUseDarkColors ? '#242424' : '#ffffff');
