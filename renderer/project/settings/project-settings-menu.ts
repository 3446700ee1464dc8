export const projectSettingsMenus = ['general', 'members', 'billing', 'integrations', 'data'] as const;
export type ProjectSettingsMenu = (typeof projectSettingsMenus)[number];
