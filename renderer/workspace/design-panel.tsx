import { memo } from 'react';
import { DesignPanelView } from '../designs/panel/design-panel-view.tsx';
import { useMappingPageContext } from './mapping-page-context.tsx';

/** Memoised, as typing in the search of test cases changes the context but nothing that the canvas shows. */
const StillDesignPanelView = memo(DesignPanelView);

export const DesignPanel = memo(function DesignPanel() {
  const page = useMappingPageContext();
  return (
    <StillDesignPanelView
      key={page.projectId}
      projectId={page.projectId}
      readOnly={page.readOnly}
      navigate={page.navigate}
      workspaceFilter={page.workspaceFilter}
      selectedTagNames={page.selectedTagNames}
      onTagFilterChange={page.handleWorkspaceTagFilterChange}
      designChoice={page.designChoice}
      designs={page.designs}
      allDesigns={page.allDesigns}
      isLoading={page.isLoading}
      selectedIds={page.selectedDesignIds}
      onSelect={page.handleSelectDesign}
      hiddenSelectedCount={page.hiddenSelectedDesignCount}
      onClearHiddenSelection={page.handleClearHiddenDesignSelection}
      isDeletingSelected={page.isDeletingSelectedDesigns}
      {...(!page.readOnly && {
        onAdd: page.handleAddDesign,
        onCaptureFromApp: page.handleCaptureDesignsFromApp,
        onDeleteSelected: page.handleDeleteSelectedDesigns,
      })}
    />
  );
});
DesignPanel.displayName = 'DesignPanel';
