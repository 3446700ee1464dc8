/*
 * Frames one list of records with its heading, a count of how many are chosen and a checkbox that
 * takes or drops them all. It holds no choice of its own: the numbers, the error and the ref come
 * in as props, and a click goes out through onToggleAll.
 */
import { Badge, Checkbox, Text } from '@mantine/core';
import { type ReactNode, type Ref, useId } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';

type Props = {
  label: string;
  selected: number;
  total: number;
  onToggleAll: (all: boolean) => void;
  /**
   * Lands on the input of the select-all checkbox, so that the owner of the ref can move the focus
   * there.
   */
  selectAllRef: Ref<HTMLInputElement>;
  disabled?: boolean;
  error?: string;
  children: ReactNode;
};

/** The records of one kind that can be sent to the model, with a checkbox for all of them. */
export function ContextBlock(props: Props) {
  const { label, selected, total, onToggleAll, selectAllRef, disabled, error, children } = props;
  const { t } = useTranslation();
  // Ties the error text to the checkbox, and is passed on only while there is an error.
  const errorId = useId();
  // Without the first test an empty list would count as complete, since 0 equals 0. With 2 of 3
  // chosen the box is indeterminate, and a click asks for all; with 3 of 3 it asks for none.
  const isComplete = total > 0 && selected === total;
  return (
    <section aria-label={label} className={analysisPart('block')}>
      <div className={analysisPart('row')}>
        <Text size="sm" fw={600}>
          {label}
        </Text>
        <Badge variant="light" color="gray">
          {t('testcases.aiAnalysis.contextSelect.selected', { selected, total })}
        </Badge>
        <Checkbox
          ref={selectAllRef}
          size="xs"
          ml="auto"
          label={t('testcases.aiAnalysis.contextSelect.selectAll')}
          checked={isComplete}
          indeterminate={!isComplete && selected > 0}
          disabled={disabled}
          aria-describedby={error && errorId}
          onChange={() => onToggleAll(!isComplete)}
        />
      </div>
      {error && (
        <Text id={errorId} role="alert" size="sm" c="var(--mantine-color-error)">
          {error}
        </Text>
      )}
      {children}
    </section>
  );
}
