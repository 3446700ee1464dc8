import { useState } from 'react';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../../core/controls/pages/detail-page.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { DESIGN_BULK_UPLOAD_LIMIT, DESIGN_PROJECT_LIMIT } from '../../core/data/designs/design-images.ts';
import { useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignCreateForm } from './design-create-form.tsx';

type Props = {
  projectId: string;
  /** Asks before typed text is lost. */
  onLeave: () => void;
  onSaved: () => void;
  onBusyChange: (isBusy: boolean) => void;
};

export function DesignCreatePage({ projectId, onLeave, onSaved, onBusyChange }: Props) {
  const { t } = useTranslation();
  const mapping = useMappingSnapshot(projectId);
  const [isBusy, setIsBusy] = useState(false);
  const snapshot = mapping.isPlaceholderData ? undefined : mapping.data;
  return (
    <DetailPage className="vostrel-desktop-design-create">
      <DetailHeader title={t('designs.add.title')} onBack={onLeave} backDisabled={isBusy} />
      {snapshot ? (
        <DesignCreateForm
          layout="split"
          projectId={projectId}
          maxUploadFiles={Math.min(
            DESIGN_BULK_UPLOAD_LIMIT,
            Math.max(0, DESIGN_PROJECT_LIMIT - snapshot.designs.length),
          )}
          onClose={onSaved}
          onCancel={onLeave}
          onBusyChange={(busy) => {
            setIsBusy(busy);
            onBusyChange(busy);
          }}
        />
      ) : (
        <WorkspaceStateView
          loading={!mapping.isError}
          error={mapping.error}
          retry={() => void mapping.refetch()}
          isRetrying={mapping.isFetching}
        />
      )}
    </DetailPage>
  );
}
