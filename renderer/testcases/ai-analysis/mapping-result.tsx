/*
 * Lists the proposed links as cards to tick, with a checkbox for all above them and the button to
 * apply below. The chosen ids belong to the caller: each change goes out through onChoose, and
 * applying is left to onApply. While the links are being applied, the checkboxes are locked and
 * the button shows that it is loading.
 */
import { Alert, Badge, Button, Checkbox, Text } from '@mantine/core';
import { type Dispatch, type SetStateAction, useCallback } from 'react';
import type { AiSceneSuggestion } from '../../core/data/ai-cases/ai-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';
import { SuggestionCard } from './suggestion-card.tsx';

type Props = {
  suggestions: readonly AiSceneSuggestion[];
  chosenIds: ReadonlySet<string>;
  onChoose: Dispatch<SetStateAction<ReadonlySet<string>>>;
  isApplying: boolean;
  onApply: () => void;
};

/** The links that the model proposes, of which the user takes what is right. */
export function MappingResult({ suggestions, chosenIds, onChoose, isApplying, onApply }: Props) {
  const { t } = useTranslation();
  const total = suggestions.length;
  // Only the sizes are compared with the total, so chosenIds must hold no ids but those of these
  // suggestions.
  const selected = chosenIds.size;
  // Uses the updater form of onChoose, so it needs no chosenIds among its dependencies and stays
  // the same function from one choice to the next. The memoized cards rely on that.
  const toggle = useCallback(
    (id: string) =>
      onChoose((chosen) => {
        // A copy, because React takes the same Set for an unchanged state and may skip drawing.
        const next = new Set(chosen);
        // Set.delete tells whether the id was there. From {a, b}, toggling b gives {a}; toggling
        // it again finds nothing to delete and adds it back.
        if (!next.delete(id)) next.add(id);
        return next;
      }),
    [onChoose],
  );
  // Stands after the hooks, which have to run in the same order on every render.
  if (total === 0) return <Alert color="teal">{t('testcases.aiAnalysis.mapping.noSuggestions')}</Alert>;

  return (
    <>
      <div className={analysisPart('row')}>
        <Checkbox
          label={t('testcases.aiAnalysis.mapping.selectAll')}
          checked={selected === total}
          indeterminate={selected > 0 && selected < total}
          disabled={isApplying}
          onChange={() => onChoose(new Set(selected === total ? [] : suggestions.map(({ id }) => id)))}
        />
        <Badge variant="light">{t('testcases.aiAnalysis.mapping.selected', { selected, total })}</Badge>
      </div>
      <ul className={analysisPart('list')}>
        {suggestions.map((suggestion) => (
          <SuggestionCard
            key={suggestion.id}
            suggestion={suggestion}
            isChosen={chosenIds.has(suggestion.id)}
            disabled={isApplying}
            onToggle={toggle}
          />
        ))}
      </ul>
      <footer className={analysisPart('actions')} data-stays="below">
        <Text size="sm" c="dimmed">
          {t('testcases.aiAnalysis.mapping.applyNotice')}
        </Text>
        <Button loading={isApplying} disabled={selected === 0} onClick={onApply}>
          {t('testcases.aiAnalysis.mapping.apply', { count: selected })}
        </Button>
      </footer>
    </>
  );
}
