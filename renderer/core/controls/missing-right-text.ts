import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { Project } from '../data/projects/project-records.ts';

/** Why the user lacks a right in a project: because it is archived, or else because of the role, as `text` says. */
export const missingRightText = (project: Project | undefined, text: MessageKey): MessageKey =>
  project?.status === 'ARCHIVED' ? 'projectScreens.archived' : text;
