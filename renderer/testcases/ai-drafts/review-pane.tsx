/*
 * Lays out the drafts of the review with their selection count, the summary of the last run and a
 * foot row supplied by the parent. The state lives in the review object that is passed in: the
 * cards receive its actions, and their changes come back as new props. Only deletion takes a
 * detour through this component, because the keyboard focus has to be moved before the card
 * disappears.
 */
import { Alert, Badge, Button, Text, Title } from '@mantine/core';
import { IconSparkles } from '@tabler/icons-react';
import { type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DraftCard } from './draft-card.tsx';
import { generationPart } from './generation-classes.ts';
import { ResultSummary } from './result-summary.tsx';
import type { DraftReview } from './use-draft-review.ts';

type Props = {
  review: DraftReview;
  designs: readonly Design[];
  disabled: boolean;
  /** How far a run is, or how it ended. */
  progress: ReactNode;
  isGenerating: boolean;
  /** The row at the foot. */
  children: ReactNode;
};

/** The drafts, to be read, mended and chosen. */
export function ReviewPane({ review, designs, disabled, progress, isGenerating, children }: Props) {
  const { t } = useTranslation();
  const { drafts, selected, selectedIds, result, change, changeStep, toggle, remove } = review;
  // The map spares each card a search through the designs, and the memo hands the cards the same
  // map until the designs themselves change.
  const designsById = useMemo(() => new Map(designs.map((design) => [design.id, design])), [designs]);
  const pane = useRef<HTMLElement>(null);
  const list = useRef<HTMLOListElement>(null);
  // One draft with a description, even an empty one, or with at least one step makes the whole
  // list count as detailed and picks the longer help text. Drafts with bare titles get the one for
  // fast runs.
  const isDetailed = drafts.some(({ description, steps }) => typeof description === 'string' || steps.length);
  const drafted = isDetailed ? 'testcases.ai.reviewHelp' : 'testcases.ai.fastReviewHelp';

  // In a narrow window the drafts come below the form, out of sight.
  useEffect(() => {
    // Runs when a generation begins, and on mounting during one. With block set to nearest the
    // page stays put if the pane is already in full view.
    if (isGenerating) pane.current?.scrollIntoView({ block: 'nearest' });
  }, [isGenerating]);

  const deleteDraft = useCallback(
    (id: string) => {
      // On to a neighbour's checkbox: on its delete button a second Enter would take that one, too.
      const cards = [...(list.current?.children ?? [])];
      // Is -1 when the focus is in none of the cards; the neighbour is then the first card.
      const place = cards.findIndex((card) => card.contains(document.activeElement));
      // The next card is preferred, the previous one serves for the last. Of three cards, deleting
      // the second (place 1) leads to cards[2]; deleting the third (place 2) finds no cards[3] and
      // falls back to cards[1]. A sole card has neither, so the list itself takes the focus, which
      // its tabIndex of -1 permits.
      const neighbour = cards[place + 1] ?? cards[place - 1];
      (neighbour?.querySelector('input') ?? list.current)?.focus();
      remove(id);
    },
    [remove],
  );

  // The empty state needs both no result and no run under way. A result without drafts gets its
  // own note instead, which also appears once the user has deleted the last draft.
  return (
    <section ref={pane} className={generationPart('pane')} aria-label={t('testcases.ai.reviewTitle')}>
      <div className={generationPart('content')}>
        <div className={generationPart('card-head')}>
          <Title order={3} size="h5">
            {t('testcases.ai.reviewTitle')}
          </Title>
          <Badge variant="light">
            {t('testcases.ai.selectedCount', { selected: selected.length, total: drafts.length })}
          </Badge>
          <Button
            size="xs"
            variant="default"
            ml="auto"
            disabled={disabled || drafts.length === 0}
            onClick={review.toggleAll}
          >
            {t(review.areAllSelected ? 'testcases.ai.deselectAllDrafts' : 'testcases.ai.selectAllDrafts')}
          </Button>
        </div>
        <Text size="sm" c="dimmed">
          {t(result ? drafted : 'testcases.ai.resultsHelp')}
        </Text>
        {progress}
        {!result && !isGenerating && (
          <div className={generationPart('empty')}>
            <IconSparkles size={28} stroke={1.5} aria-hidden />
            <EmptyState
              title={t('testcases.ai.resultsEmptyTitle')}
              description={t('testcases.ai.resultsEmptyDescription')}
            />
          </div>
        )}
        {result && <ResultSummary result={result} />}
        {result && drafts.length === 0 && <Alert color="gray">{t('testcases.ai.noDrafts')}</Alert>}
        <ol ref={list} tabIndex={-1} className={generationPart('drafts')}>
          {drafts.map((draft, index) => (
            <DraftCard
              key={draft.id}
              draft={draft}
              number={index + 1}
              isSelected={selectedIds.has(draft.id)}
              designs={designsById}
              disabled={disabled}
              change={change}
              changeStep={changeStep}
              toggle={toggle}
              onDelete={deleteDraft}
            />
          ))}
        </ol>
      </div>
      <footer className={generationPart('actions')} data-stays="below">
        {children}
      </footer>
    </section>
  );
}
