/*
 * Chooses the screen of the workspace tab by the route: the form for a new design, the detail of
 * one design, or the main page with its capture dialog. One scope around them reports unsaved work
 * to the shell. The main page's tags and test case are kept in the shell's view, not in the
 * component.
 */
import { useDisclosure } from '@mantine/hooks';
import { lazyDialog, lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { HiddenHeading } from '../../core/controls/pages/hidden-heading.tsx';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';
import { DesignCreateScreen, DesignDetailScreen } from './design-pages.tsx';
import type { PanelProps } from './panel-props.ts';
import { useTestCaseRun } from './use-test-case-run.ts';

const WorkspacePage = lazyScreen(
  async () => (await import('../../workspace/workspace-page.tsx')).WorkspacePage,
);
const DesignCaptureModal = lazyDialog(
  async () => (await import('../../automation/design-capture/design-capture-modal.tsx')).DesignCaptureModal,
);

export function DesignsPanel(props: PanelProps) {
  const { moves } = useShell();
  return (
    <UnsavedWorkScope onChange={(isFormDirty) => moves.report({ isFormDirty })}>
      <DesignsScreen {...props} />
    </UnsavedWorkScope>
  );
}

function DesignsScreen({ project, route }: PanelProps) {
  const { state, moves, access, leave, navigateInWorkspace } = useShell();
  // Passes through `leave` first, so a path opened from the main page cannot skip the question
  // about unsaved work.
  const navigate = (path: string) => leave('form', () => navigateInWorkspace(path));
  const { t } = useTranslation();
  const [isCapturing, capture] = useDisclosure();
  // Only the main page uses this, but as a hook it must run before the early returns.
  const run = useTestCaseRun(project.id);
  // Who has lost the right to write still sees what they have typed.
  if (route?.createDesign && (access.canWrite || state.isFormDirty))
    return <DesignCreateScreen projectId={project.id} />;
  if (route?.designId)
    return (
      <DesignDetailScreen
        projectId={project.id}
        designId={route.designId}
        isImageEditorOpen={route.uploadImage === true}
      />
    );
  // Names and ids of the tags are two fields of the view but one `tagChoice` for the page. The
  // setter writes both in a single `select`, so they change together.
  const { workspaceTags, workspaceTagIds, workspaceCaseId } = state.view;
  return (
    <>
      <HiddenHeading title={t('nav.create')} />
      <WorkspacePage
        projectId={project.id}
        readOnly={!access.canWrite}
        {...run}
        onCaptureDesignsFromApp={capture.open}
        onCreateDesign={() => navigate(`/projects/${project.id}/workspace/new`)}
        navigate={navigate}
        tagChoice={{ names: workspaceTags, ids: workspaceTagIds }}
        setTagChoice={({ names, ids }) => moves.select({ workspaceTags: names, workspaceTagIds: ids })}
        testCaseId={workspaceCaseId}
        setTestCaseId={(id) => moves.select({ workspaceCaseId: id })}
      />
      <DesignCaptureModal projectId={project.id} opened={isCapturing} onClose={capture.close} />
    </>
  );
}
