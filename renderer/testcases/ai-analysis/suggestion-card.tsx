/*
 * Draws one proposed link as a label around a checkbox, so that a click on its text ticks it too.
 * It shows the test case and step, the confidence, the present scenes with an arrow to the
 * proposed one, and the reason. Whether it is chosen is decided by the parent, which hears of a
 * click through onToggle with the id of the suggestion.
 */
import { Badge, Checkbox, Paper, Text } from '@mantine/core';
import { memo, useId } from 'react';
import type { AiSceneSuggestion } from '../../core/data/ai-cases/ai-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';
import { analysisPart } from './analysis-part.ts';

type Props = {
  suggestion: AiSceneSuggestion;
  isChosen: boolean;
  disabled: boolean;
  /** Stays the same, or each choice would draw every card again. */
  onToggle: (id: string) => void;
};

/**
 * With memo a card is drawn again only when one of its props is another value, so ticking one card
 * leaves the rest alone as long as their suggestion objects stay the same.
 */
export const SuggestionCard = memo(function SuggestionCard(props: Props) {
  const { suggestion, isChosen, disabled, onToggle } = props;
  // Confidence is a fraction shown as a percentage. The colour is chosen before rounding: 0.8 is
  // teal, while 0.796 also reads as 80 but stays yellow.
  const { caseNumber, testCaseTitle, stepIndex, stepTitle, confidence } = suggestion;
  const { t } = useTranslation();
  // Every checkbox has the same aria-label, so the description by this id is what tells them
  // apart.
  const textId = useId();
  // The index starts at 0 and the user counts from 1: index 2 reads as step 3. An empty step title
  // is filtered out, and no separator is left behind.
  const step = t('testcases.aiAnalysis.mapping.step', { number: stepIndex + 1 });
  return (
    <li>
      <Paper component="label" withBorder radius="md" className={analysisPart('suggestion')}>
        <Checkbox
          aria-label={t('testcases.aiAnalysis.mapping.selectSuggestion')}
          aria-describedby={textId}
          checked={isChosen}
          disabled={disabled}
          onChange={() => onToggle(suggestion.id)}
        />
        <span id={textId} className={analysisPart('text')}>
          <Text fw={600} size="sm" span display="block">
            {[formatTestCaseCode(caseNumber), testCaseTitle].filter(Boolean).join(' · ')}
          </Text>
          <Text size="sm" c="dimmed" span display="block">
            {[step, stepTitle].filter(Boolean).join(' · ')}
          </Text>
        </span>
        <Badge variant="light" color={confidence >= 0.8 ? 'teal' : 'yellow'}>
          {t('testcases.aiAnalysis.mapping.confidence', { value: Math.round(confidence * 100) })}
        </Badge>
        <span className={analysisPart('suggested')}>
          {suggestion.currentScenes.map(({ id, title }) => (
            <Badge key={id} variant="outline">
              {title}
            </Badge>
          ))}
          →
          <Badge variant="light" color="blue">
            {suggestion.sceneTitle}
          </Badge>
        </span>
        <Text size="sm" span className={analysisPart('suggested')}>
          {suggestion.reason}
        </Text>
      </Paper>
    </li>
  );
});
