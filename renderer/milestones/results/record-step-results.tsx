import { Stack, Title } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { stepResultsQuery } from '../../core/data/test-records/use-step-results.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TestedStepCard } from '../tested-step-card.tsx';

type Props = {
  projectId: string;
  recordId: string;
  enabled: boolean;
  /** The user has asked for them, so they come into sight. */
  isSought: boolean;
};

/** What each step of a record came to. */
export function RecordStepResults({ projectId, recordId, enabled, isSought }: Props) {
  const { t } = useTranslation();
  const steps = useDesktopQuery(stepResultsQuery(recordId, projectId), enabled);
  const section = useRef<HTMLDivElement>(null);
  const isThere = steps.data !== undefined;
  useEffect(() => {
    if (isThere && isSought) section.current?.scrollIntoView({ block: 'nearest' });
  }, [isThere, isSought]);

  return (
    <Stack component="section" gap="sm" ref={section}>
      <Title order={3} size="h5">
        {t('desktopWorkspace.steps')}
      </Title>
      <QueryStateView query={steps} enabled={enabled} centered={false} />
      <WorkspaceStateView empty={steps.data?.length === 0} centered={false} />
      {steps.data?.map((step, index) => (
        <TestedStepCard key={step.id} number={index + 1} step={step} />
      ))}
    </Stack>
  );
}
