import { z } from 'zod';
import { readStored, writeStored } from '../../core/session/page-storage.ts';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';
import { projectSettingsMenus } from '../../project/settings/project-settings-menu.ts';
import { parseDesktopRoute, WorkspaceTab } from './desktop-route.ts';

const id = z.string().min(1).max(200).nullable().default(null);
const page = z.int().min(1).max(100_000).default(1);

const SnapshotSelection = z.object({
  page,
  snapshotId: id,
  drawer: z.enum(['design', 'testcases']).nullable().default(null),
  designId: id,
  testCaseId: id,
});

/** Where the user is inside a project, and what is selected there. */
export const desktopProjectViewSchema = z.object({
  version: z.literal(1).default(1),
  tab: WorkspaceTab.default('dashboard'),
  /** The route that the tab shows; empty for its main screen. */
  target: z.string().max(4000).default(''),
  workspaceTags: z.array(z.string().max(200)).max(100).default([]),
  /** Of the same tags, which may have other names by now; views stored by earlier versions have none. */
  workspaceTagIds: z.array(z.string().max(200)).max(100).default([]),
  workspaceCaseId: id,
  caseId: z.string().max(200).default(''),
  sectionId: id,
  milestonePage: page,
  milestoneGroup: z.enum(['open', 'all', 'completed']).default('open'),
  settingsMenu: z.enum(projectSettingsMenus).default('general'),
  snapshotSelection: SnapshotSelection.prefault({}),
});
export type DesktopProjectView = z.infer<typeof desktopProjectViewSchema>;

export const defaultProjectView = (): DesktopProjectView => desktopProjectViewSchema.parse({});

/** Keeps a target only if it can be opened again: a detail screen of the view's own tab, but no form. */
export function normalizeProjectView(view: DesktopProjectView, projectId: string): DesktopProjectView {
  const route = parseDesktopRoute(view.target, projectId);
  const isForm =
    route?.createTestCase ||
    route?.createDesign ||
    route?.editTestCaseId ||
    route?.target === `/projects/${projectId}/milestones/create`;
  const isKept = route?.tab === view.tab && !isForm;
  return { ...view, target: isKept ? withoutImageEditor(route.target) : '' };
}

function withoutImageEditor(target: string): string {
  const [path = '', query] = target.split('?');
  const parameters = new URLSearchParams(query);
  if (!parameters.has('uploadImage')) return target;
  parameters.delete('uploadImage');
  return parameters.size > 0 ? `${path}?${parameters}` : path;
}

const projectViewStorageKey = ({ serverUrl, userId }: DesktopScope, projectId: string) =>
  `vostrel:desktop:project-view:${JSON.stringify([serverUrl, userId, projectId])}`;

/** A view that can't be read counts as never stored. */
export function loadProjectView(scope: DesktopScope, projectId: string): DesktopProjectView {
  try {
    const stored = JSON.parse(readStored(projectViewStorageKey(scope, projectId)) ?? 'null');
    return normalizeProjectView(desktopProjectViewSchema.parse(stored), projectId);
  } catch {
    return defaultProjectView();
  }
}

/** A view that could not be read again is not written. */
export function saveProjectView(scope: DesktopScope, projectId: string, view: DesktopProjectView): void {
  const valid = desktopProjectViewSchema.safeParse(view);
  if (!valid.success) return;
  const text = JSON.stringify(normalizeProjectView(valid.data, projectId));
  writeStored(projectViewStorageKey(scope, projectId), text);
}

const lastProjectStorageKey = ({ serverUrl, userId }: DesktopScope) =>
  `vostrel:desktop:last-project:${JSON.stringify([serverUrl, userId])}`;

export const loadLastProject = (scope: DesktopScope): string =>
  readStored(lastProjectStorageKey(scope)) ?? '';

/** An empty id forgets the project. */
export function saveLastProject(scope: DesktopScope, projectId: string): void {
  writeStored(lastProjectStorageKey(scope), projectId || null);
}
