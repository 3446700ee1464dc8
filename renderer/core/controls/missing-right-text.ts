import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { Project } from '../data/projects/project-records.ts';

/** Why somebody lacks a right in a project: in an archived one the role, which `text` speaks of, isn't to blame. */
export const missingRightText = (project: Project | undefined, text: MessageKey): MessageKey =>
  project?.status === 'ARCHIVED' ? 'projectScreens.archived' : text;
