import { Button, Text, Title } from '@mantine/core';
import { useState } from 'react';
import type { WebRunReviewView } from '../../../core/data/web-runs/web-review-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { statusAfterApplying } from './apply-preview.ts';
import { ProposalCard } from './proposal-card.tsx';
import type { ReviewCommands } from './use-review-commands.ts';

type Props = { view: WebRunReviewView; commands: ReviewCommands };

/** Puts the results of chosen steps into the test record, after a look at what that changes. */
export function ResultApplication({ view, commands }: Props) {
  const { t } = useTranslation();
  const [selected, setSelected] = useState<string[]>([]);
  const { proposals, canApply, record, previewHash } = view;
  const { isBusy } = commands;

  const left = proposals.filter(({ status }) => status).length - selected.length;

  const apply = async () => {
    if (isBusy || !record || !previewHash || selected.length === 0) return;
    const { statusVersion, steps } = record.snapshot;
    const input = {
      idempotencyKey: crypto.randomUUID(),
      expectedReviewVersion: view.reviewVersion,
      expectedPreviewHash: previewHash,
      expectedRecordVersion: statusVersion,
      expectedStepVersions: steps.map(({ id, statusVersion }) => ({ id, statusVersion })),
      selectedStepIds: selected,
    };
    await commands.send({ kind: 'apply', input });
  };

  return (
    <>
      <Title order={4} size="h5">
        {t('webReview.preview')}
      </Title>
      <ol className="vostrel-web-run-review__proposals">
        {proposals.map((proposal, index) => {
          const { sourceStepId: id } = proposal;
          return (
            <ProposalCard
              key={id}
              view={view}
              proposal={proposal}
              number={index + 1}
              isSelected={selected.includes(id)}
              disabled={isBusy}
              onSelect={(isSelected) =>
                setSelected((known) => [
                  ...known.filter((other) => other !== id),
                  ...(isSelected ? [id] : []),
                ])
              }
            />
          );
        })}
      </ol>
      {canApply && selected.length > 0 && left > 0 && (
        <Text size="sm">{t('webReview.applyOnce', { count: left })}</Text>
      )}
      {canApply && (
        <div className="vostrel-web-run-review__line">
          <Text size="sm" fw={600}>
            {t('webReview.aggregate')}: {t(`webReview.record.${record?.snapshot.status ?? 'PENDING'}`)} →{' '}
            {t(`webReview.record.${statusAfterApplying(view, selected)}`)}
          </Text>
          <Button
            loading={commands.running === 'apply'}
            disabled={isBusy || selected.length === 0}
            onClick={() => void apply()}
          >
            {t('webReview.apply', { count: selected.length })}
          </Button>
        </div>
      )}
    </>
  );
}
