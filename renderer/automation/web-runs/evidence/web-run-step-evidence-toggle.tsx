import { Button } from '@mantine/core';
import { useDocumentVisibility } from '@mantine/hooks';
import { useId, useState } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { WebRunEvidence } from './web-run-evidence.tsx';

type Props = {
  projectId: string;
  runId: string;
  sourceStepId: string;
  /** The step, as the user knows it. */
  stepName: string;
  captureEvidence: boolean | null;
  revision: string;
};

/** Shows the pictures of one step of the test case on request. */
export function WebRunStepEvidenceToggle({ stepName, ...source }: Props) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const isVisible = useDocumentVisibility() === 'visible';
  const regionId = useId();
  return (
    <div>
      <Button
        variant="default"
        size="xs"
        aria-expanded={isOpen}
        aria-label={`${t(isOpen ? 'webReview.hideStepEvidence' : 'webReview.showStepEvidence')}: ${stepName}`}
        aria-controls={regionId}
        onClick={() => setIsOpen(!isOpen)}
      >
        {t(isOpen ? 'webReview.hideStepEvidence' : 'webReview.showStepEvidence')}
      </Button>
      <div id={regionId} className="vostrel-web-run-evidence__region">
        {isOpen && <WebRunEvidence {...source} enabled polling={false} visible={isVisible} />}
      </div>
    </div>
  );
}
