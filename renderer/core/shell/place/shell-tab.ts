/** What the window shows beside the projects: a project itself, the settings, or a tool. */
export type DesktopShellTab =
  'overview' | 'workspace' | 'editor' | 'inspector' | 'diagnostics' | 'execution' | 'settings' | 'discovery';
