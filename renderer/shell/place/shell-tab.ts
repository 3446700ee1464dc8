/** What the window shows beside the projects: a project itself, the settings, or a tool. */
export type DesktopShellTab =
  'overview' | 'workspace' | 'editor' | 'inspector' | 'diagnostics' | 'execution' | 'settings' | 'discovery';

/** A tool brings its own page and its own notices. */
export const isToolTab = (tab: DesktopShellTab) => tab !== 'workspace' && tab !== 'settings';
