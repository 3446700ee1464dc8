/*
 * Connects the pages for creating and for showing a design to the shell, each keyed so that
 * another project or design starts afresh. Ways out that could lose input go through `leave`;
 * after a save the create page goes straight back to the designs.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';

const DesignCreatePage = lazyScreen(
  async () => (await import('../../designs/editor/design-create-page.tsx')).DesignCreatePage,
);
const DesignDetailPage = lazyScreen(
  async () => (await import('../../designs/detail/design-detail-page.tsx')).DesignDetailPage,
);

export function DesignCreateScreen({ projectId }: { projectId: string }) {
  const { moves, leave } = useShell();
  const goToDesigns = () => moves.move({ view: { target: '' } });
  return (
    <DesignCreatePage
      key={projectId}
      projectId={projectId}
      onLeave={() => leave('form', goToDesigns)}
      onSaved={goToDesigns}
      onBusyChange={(isSaving) => moves.report({ isSaving })}
    />
  );
}

type DetailProps = { projectId: string; designId: string; isImageEditorOpen: boolean };

export function DesignDetailScreen({ projectId, designId, isImageEditorOpen }: DetailProps) {
  const { moves, leave, navigateInWorkspace } = useShell();
  // The route holds the id decoded, so it is encoded again here: `a b` becomes `a%20b`. Whether
  // the image editor is open is kept in the target, by adding or dropping `?uploadImage=true`. The
  // parameter of `navigate` below hides this `path`.
  const path = `/projects/${projectId}/workspace/${encodeURIComponent(designId)}`;
  return (
    <DesignDetailPage
      key={designId}
      projectId={projectId}
      designId={designId}
      navigate={(path) => leave('form', () => navigateInWorkspace(path))}
      imageEditorOpened={isImageEditorOpen}
      setImageEditorOpened={(opened) => moves.select({ target: opened ? `${path}?uploadImage=true` : path })}
    />
  );
}
