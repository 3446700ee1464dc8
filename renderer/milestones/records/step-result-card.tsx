/*
 * Draws one step of a test case with its number, texts, design and a select for its status. It
 * keeps no state: the status comes in with the step, and a choice goes out through onUpdateStatus,
 * so the select changes only when the parent passes a new step. While a choice is being saved, a
 * loader shows and the select stays usable.
 */
import { Badge, Loader, Paper } from '@mantine/core';
import type { StepResultStatus } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { DesignThumbnail } from '../../testcases/design-picker/design-thumbnail.tsx';
import { StepTexts } from '../../testcases/detail/step-texts.tsx';
import { DesignThumbnailLink } from './design-thumbnail-link.tsx';
import type { ShownStep } from './shown-steps.ts';
import { StepStatusSelect } from './step-status-select.tsx';
import './test-record.css';

type Props = {
  projectId: string;
  navigate: (path: string) => void;
  /** Counted from 0. */
  idx: number;
  step: ShownStep;
  onUpdateStatus: (status: StepResultStatus) => void;
  /** Its status is being saved, and can still be chosen anew. */
  isUpdating: boolean;
  readOnly?: boolean;
};

export function StepResultCard(props: Props) {
  const { projectId, navigate, idx, step, onUpdateStatus, isUpdating, readOnly } = props;
  const { t } = useTranslation();
  // Serves the badge and the select's label. For idx 0 the label starts with 1, whereas a bare 0
  // would be dropped by filter(Boolean). A step without a title just leaves that part out.
  const number = idx + 1;
  return (
    <Paper component="li" withBorder p="md" className="vostrel-test-record__step">
      <Badge variant="light" circle size="lg">
        {number}
      </Badge>
      <div className="vostrel-test-record__step-content">
        {step.title && (
          <div className="vostrel-testcase-steps__title" lang={writtenLanguage(step.title)}>
            {step.title}
          </div>
        )}
        <StepTexts {...step} />
        <StepDesign step={step} projectId={projectId} navigate={navigate} />
      </div>
      <StepStatusSelect
        className="vostrel-test-record__step-status"
        w={140}
        aria-label={[number, step.title, t('testRunners.status')].filter(Boolean).join(' · ')}
        aria-busy={isUpdating}
        rightSection={isUpdating && <Loader size={14} />}
        placeholder={t('testRunners.status')}
        value={step.status}
        onChange={onUpdateStatus}
        disabled={readOnly}
      />
    </Paper>
  );
}

/**
 * Shows the design as it is now, the snapshot from the time of the result, or both if the step has
 * both. Only the current one is a link, as the snapshot holds no more than a title and an image
 * address, which may be null.
 */
function StepDesign({ step, projectId, navigate }: Pick<Props, 'step' | 'projectId' | 'navigate'>) {
  const { t } = useTranslation();
  const { design, designSnapshot: snapshot } = step;
  // Keeps the label from standing over nothing.
  if (!design && !snapshot) return null;
  return (
    <div>
      <div className="vostrel-testcase-detail-view__label">{t('designs.connected')}</div>
      {design && <DesignThumbnailLink design={design} projectId={projectId} onNavigate={navigate} />}
      {snapshot && (
        <div className="vostrel-test-record__design">
          <DesignThumbnail imageUrl={snapshot.imageUrl} />
          <span
            className="vostrel-test-record__design-title"
            title={snapshot.title}
            lang={writtenLanguage(snapshot.title)}
          >
            {snapshot.title}
          </span>
        </div>
      )}
    </div>
  );
}
