import type { Project } from '../../core/data/projects/project-records.ts';
import type { DesktopRoute } from '../place/desktop-route.ts';

/** What decides which screen a panel shows. */
export type PanelProps = {
  project: Project;
  /** What the tab's target asks for; null for the main screen. */
  route: DesktopRoute | null;
};
