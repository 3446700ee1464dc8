import { useDisclosure } from '@mantine/hooks';
import { lazyDialog, lazyScreen } from '../../core/controls/lazy-screen.tsx';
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

export function DesignsPanel({ project, route }: PanelProps) {
  const { state, moves, access, navigateInWorkspace } = useShell();
  const [isCapturing, capture] = useDisclosure();
  const run = useTestCaseRun(project.id);
  // Without a connection nothing can be written, but what has been typed stays.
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
  const { workspaceTags, workspaceCaseId } = state.view;
  return (
    <>
      <WorkspacePage
        projectId={project.id}
        readOnly={!access.canWrite}
        {...run}
        onCaptureDesignsFromApp={capture.open}
        onCreateDesign={() => navigateInWorkspace(`/projects/${project.id}/workspace/new`)}
        navigate={navigateInWorkspace}
        tagNames={workspaceTags}
        setTagNames={(names) => moves.select({ workspaceTags: names })}
        testCaseId={workspaceCaseId}
        setTestCaseId={(id) => moves.select({ workspaceCaseId: id })}
      />
      <DesignCaptureModal projectId={project.id} opened={isCapturing} onClose={capture.close} />
    </>
  );
}
